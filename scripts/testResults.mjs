import { readFileSync } from 'node:fs';

const read = (file) => JSON.parse(readFileSync(file, 'utf8'));

/**
 * Reads the unit tests' results: `{ file, title, hasPassed }` for each test that ran. A file that failed outside of its
 * tests has an entry without a title.
 */
export function readUnitTests(results) {
  return read(results).testResults.flatMap(({ name: file, status, assertionResults }) => {
    const tests = assertionResults
      .filter((test) => ['passed', 'failed'].includes(test.status))
      .map((test) => ({ file, title: test.fullName, hasPassed: test.status === 'passed' }));
    const isToldByTests = status !== 'failed' || tests.some(({ hasPassed }) => !hasPassed);
    return isToldByTests ? tests : [...tests, { file, hasPassed: false }];
  });
}

/** Reads the journeys' results in the same form. A failure outside of all files has an entry without a file. */
export function readJourneys(results) {
  const { suites, errors } = read(results);
  const journeysIn = (suite) => [
    ...suite.specs
      .filter(({ tests }) => tests.some(({ status }) => status !== 'skipped'))
      .map(({ file, title, ok }) => ({ file: `e2e/${file}`, title, hasPassed: ok })),
    ...(suite.suites ?? []).flatMap(journeysIn),
  ];
  return [
    ...suites.flatMap(journeysIn),
    ...errors.map(({ message }) => ({ title: message, hasPassed: false })),
  ];
}

/** Whether a test that failed has passed in another run. Without a title, whether all tests of the file have. */
export function hasPassedIn(tests, { file, title }) {
  const same = tests.filter((test) => test.file === file && (!title || test.title === title));
  return same.length > 0 && same.every(({ hasPassed }) => hasPassed);
}
