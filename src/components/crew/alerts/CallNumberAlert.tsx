/*
 * Builds the flash for an assigned call and shows one that is raised with nothing but a number.
 */
import { setShowCallNumber } from '@/contexts/crew/callNumber';

import { AlertFlash, type Flash } from './AlertFlash';
import { useRaised } from './useRaised';

export const callFlash = (title: string, ...lines: Flash['lines']): Flash => ({
  color: '#C22026',
  badge: 'INCIDENT ASSIGNED',
  title,
  lines,
  tag: '[MDT Alert]',
});

/** Announces a call on the lock screen, by its number alone. */
export function CallNumberAlert() {
  const { raised, end } = useRaised(setShowCallNumber);
  if (!raised) return null;
  // The same number twice in a row stays silent: "5" after "5" is quiet, "6" after "5" sounds.
  const { count, content, replaced } = raised;
  return <AlertFlash key={count} {...callFlash(`#${content}`)} isQuiet={content === replaced} onEnd={end} />;
}
