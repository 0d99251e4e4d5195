import { pad2 } from '@/lib/time/time24';

const MEAL_MS = 30 * 60_000;

/** What is left of a meal break, or by how much it is overdrawn. */
export function mealTimer(startedAt: string, now: number): { text: string; isOver: boolean } {
  const left = MEAL_MS - (now - Date.parse(startedAt));
  const isOver = left <= 0;
  const seconds = Math.floor(Math.abs(left) / 1000);
  return { text: `${isOver ? '+' : ''}${Math.floor(seconds / 60)}:${pad2(seconds % 60)}`, isOver };
}
