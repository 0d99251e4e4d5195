import { changed } from '@/services/data/reads';

/** Loads the shifts again when a change fails: what stood in the way may not show yet. */
export async function orShowWhy<Result>(change: Promise<Result>): Promise<Result> {
  try {
    return await change;
  } catch (error) {
    changed('marketplace');
    throw error;
  }
}
