import mock from 'react-native-safe-area-context/jest/mock';

module.exports = mock;
