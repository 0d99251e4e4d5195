const [app] = require('../../jest.config').projects;

module.exports = {
  ...app,
  displayName: 'growth',
  rootDir: '../..',
  testMatch: ['<rootDir>/bench/growth/measure.ts'],
  testEnvironment: '<rootDir>/bench/growth/phone.ts',
  testTimeout: 600_000,
};
