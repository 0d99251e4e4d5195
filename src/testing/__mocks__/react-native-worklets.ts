module.exports = jest.requireActual('react-native-worklets/src/mock');
