module.exports = jest.requireActual('react-native-reanimated/mock');
