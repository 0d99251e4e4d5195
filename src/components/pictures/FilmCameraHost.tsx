import { useStore } from '@/lib/state/store';
import { filmCamera } from '@/services/pictures/filmCamera';

/** Draws the camera for `recordFilm`. It stands once, above all screens. */
export function FilmCameraHost() {
  const { wanted } = useStore(filmCamera);
  if (!wanted) return null;
  // eslint-disable-next-line @typescript-eslint/no-require-imports -- run when somebody takes a film
  const { FilmCamera }: typeof import('./FilmCamera') = require('./FilmCamera');
  return <FilmCamera onEnd={wanted.end} onFail={wanted.fail} />;
}
