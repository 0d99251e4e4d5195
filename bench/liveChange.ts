import type { CDPSession, Page } from '@playwright/test';
import type { SupabaseClient } from '@supabase/supabase-js';

const CHANGES = 40;
const EVERY_MS = 100;

/** How long the page works, in milliseconds, when somebody else changes an incident that is in sight. */
export async function measureLiveChange(
  page: Page,
  service: SupabaseClient,
  location: string,
): Promise<number> {
  const session = await page.context().newCDPSession(page);
  // A thread's own time leaves out the time in which other programs had the processor.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const { data: incident } = await service
    .from('cad_incidents')
    .select('id')
    .eq('location', location)
    .single()
    .throwOnError();

  const work = async (step: (count: number) => Promise<unknown>) => {
    const before = await workedFor(session);
    for (let count = 1; count <= CHANGES; count++) {
      await step(count);
      await page.waitForTimeout(EVERY_MS);
    }
    return (await workedFor(session)) - before;
  };
  const atRest = await work(async () => {});
  const withChanges = await work(async (count) =>
    service
      .from('cad_incidents')
      .update({ location: `${location}, seat ${count}` })
      .eq('id', incident.id)
      .throwOnError(),
  );
  await page.getByText(`${location}, seat ${CHANGES}`).waitFor();
  return (withChanges - atRest) / CHANGES;
}

async function workedFor(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000;
}
