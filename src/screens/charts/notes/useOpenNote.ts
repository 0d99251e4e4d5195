import { useEffect, useEffectEvent } from 'react';

import type { ChartTextColumn } from '@/api/charts/chart';
import { closeNote, isNewsFor, noteKey, openNote, refreshNote } from '@/contexts/charts/notes';
import { useLive } from '@/contexts/data/useLive';

/** Opens a text of a chart for as long as its editor shows, with what others write in it meanwhile. */
export function useOpenNote(chartId: string, column: ChartTextColumn, initialValue: string): string {
  const key = noteKey(chartId, column);
  const open = useEffectEvent(() => openNote(chartId, column, initialValue));
  useEffect(() => {
    open();
    return () => closeNote(key);
  }, [key]);

  useLive({
    name: `note-${key}`,
    feeds: [{ table: 'charts', event: 'UPDATE', filter: `id=eq.${chartId}` }],
    onEvent: ({ row }) => isNewsFor(key, row?.[column]) && refreshNote(key),
    reload: () => refreshNote(key),
  });
  return key;
}
