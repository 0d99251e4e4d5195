import { changed } from '@/services/data/reads';

/** Loads the shifts again if a change fails, since the reason may not show on the screen yet. */
export async function orShowWhy<Result>(change: Promise<Result>): Promise<Result> {
  try {
    return await change;
  } catch (error) {
    changed('marketplace');
    throw error;
  }
}
