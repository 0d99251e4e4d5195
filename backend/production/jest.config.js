const { projects } = require('../../jest.config');

const { globalTeardown, testEnvironment, transform, transformIgnorePatterns } = projects.find(
  ({ displayName }) => displayName === 'encounters',
);

/** Runs the tests of functions and pages over a firm's own server, with a PostgreSQL server as the hosted project's. */
module.exports = {
  rootDir: '../..',
  testTimeout: 60_000,
  forceExit: true,
  testEnvironment,
  transform,
  transformIgnorePatterns,
  testMatch: ['<rootDir>/backend/{functions,pages,production}/**/*.test.ts'],
  globalSetup: '<rootDir>/backend/production/testing/start.ts',
  globalTeardown,
};
