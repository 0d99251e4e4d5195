import { StackActions } from '@react-navigation/native';

import { navigationRef } from '@/services/navigation';

/** Its details and its forms, as far as they are open. */
function screensOf(chartId: string) {
  const routes = navigationRef.isReady() && navigationRef.getRootState()?.routes;
  return (routes || []).filter(
    ({ params }) => (params as { chartId?: string } | undefined)?.chartId === chartId,
  );
}

/** What somebody enters in one would go into a chart that is to be deleted. */
export function untilFormsClose(chartId: string): Promise<void> {
  return new Promise((resolve) => {
    const look = () => {
      if (screensOf(chartId).some(({ name }) => !['FieldChart', 'ChartDetail'].includes(name))) return;
      stop();
      resolve();
    };
    const stop = navigationRef.addListener('state', look);
    look();
  });
}

/** Whoever has opened the chart that can go finds themselves in the one that stays. */
export function leadFrom(leftId: string, chartId: string): void {
  for (const { key, name, params } of screensOf(leftId)) {
    const lead = StackActions.replace(name, { ...params, chartId });
    navigationRef.dispatch({ ...lead, source: key, target: navigationRef.getRootState()?.key });
  }
}
