/** @jest-environment ./src/testing/withBackend.ts */
import { screen, waitFor } from '@testing-library/react-native';

import { lookupQuery, type LookupForm } from '@/api/charts/chartLookup';
import { searchSupabaseCharts, type ChartSearchResult } from '@/api/charts/chartSearch';
import { searchSv3Charts } from '@/api/charts/legacyCharts';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

jest.mock('@/api/charts/chartSearch');
jest.mock('@/api/charts/legacyCharts', () => {
  const actual = jest.requireActual<typeof import('@/api/charts/legacyCharts')>('@/api/charts/legacyCharts');
  return { ...actual, searchSv3Charts: jest.fn(actual.searchSv3Charts) };
});
const current = jest.mocked(searchSupabaseCharts);
const archive = jest.mocked(searchSv3Charts);

const OWEN = 'owen@sentrova.test';
const chart = (number: number): ChartSearchResult => ({
  id: String(number),
  source: 'sv5',
  patientName: `Patient ${number}`,
  patientSex: 'female',
  patientAge: 0,
  chiefComplaint: '',
  eventName: null,
  intakeTime: new Date(2026, 0, 1, 0, -number).toISOString(),
  slug: null,
});
const charts = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => chart(from + index));

beforeEach(() => {
  jest.clearAllMocks();
  current.mockResolvedValue({ results: [], hasMore: false });
});

const EMPTY: LookupForm = { patientName: '', slug: '', dob: '', fromDate: '', toDate: '', eventName: '' };

test('a search needs to know whose charts are wanted', () => {
  expect(lookupQuery({ ...EMPTY, patientName: '  ', fromDate: '2026-03-03', eventName: 'Fair' })).toBeNull();
  expect(lookupQuery({ ...EMPTY, dob: '1990-12-31' })).toEqual({ dob: '1990-12-31' });
  expect(
    lookupQuery({ ...EMPTY, patientName: ' Lane ', fromDate: '2026-03-03', toDate: '2026-03-05' }),
  ).toEqual({
    patientName: 'Lane',
    fromDate: new Date(2026, 2, 3).toISOString(),
    toDate: new Date(2026, 2, 5, 23, 59, 59, 999).toISOString(),
  });
});

test('more charts come page by page, also after one that failed', async () => {
  current
    .mockResolvedValueOnce({ results: charts(0, 25), hasMore: true })
    .mockRejectedValueOnce(new Error('No answer'))
    // A new chart was begun meanwhile, so this page starts with the last chart of the page before.
    .mockResolvedValueOnce({ results: charts(24, 30), hasMore: false });
  await openScreen(OWEN, 'ChartLookupResults', { query: { patientName: 'quinn' } });
  await screen.findByText('26 charts found');
  press('Load more');
  await screen.findByText(/^Some charts didn't load/);
  screen.getByText('26 charts found');
  press('Load more');
  await screen.findByText('31 charts found');
  expect(current.mock.calls.map(([{ offset }]) => offset)).toEqual([0, 25, 25]);
  expect(archive).toHaveBeenCalledTimes(1);
  expect(screen.queryByRole('button', { name: 'Load more' })).toBeNull();
});

test('charts that couldn’t be searched are never said not to exist', async () => {
  current.mockRejectedValueOnce(new Error('No answer')).mockRejectedValueOnce(new Error('No answer'));
  archive.mockRejectedValueOnce(new Error('No answer'));
  await openScreen(OWEN, 'ChartLookupResults', { query: { patientName: 'quinn' } });
  await screen.findByText(/^Couldn't search the charts/);
  press('Try again');
  await screen.findByText(/^Unable to search current records/);
  await screen.findByText('Walter Quinn');
  press('Try again');
  await waitFor(() => expect(screen.queryByText(/^Unable to search current records/)).not.toBeOnTheScreen());
  expect(archive).toHaveBeenCalledTimes(2);
});

test('the archive has no record numbers, so it isn’t asked for one', async () => {
  await openScreen(OWEN, 'ChartLookupResults', { query: { slug: 'MRN-1' } });
  await screen.findByText('No charts found');
  expect(archive).not.toHaveBeenCalled();
});

test('an archived chart shows what it holds', async () => {
  await openScreen(OWEN, 'Sv3ChartDetail', { bubbleId: '1500000000001x000000000000000001' });
  await screen.findByText('M · 52 y/o · DOB Apr 2, 1966');
  screen.getByText('🟡 Yellow');
  screen.getByText('Iris Calloway');
});

test.each(['ChartLookup', 'ChartLookupResults'] as const)('%s is for auditors', async (route) => {
  await openScreen('maya@sentrova.test', route as 'ChartLookupResults', { query: { patientName: 'quinn' } });
  await screen.findByText('Restricted');
  expect(current).not.toHaveBeenCalled();
});
