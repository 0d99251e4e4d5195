import { createStore } from '@/lib/state/store';

import { endsWithSession } from '../waitingQuestions';

interface WantedFilm {
  /** Call this with the film's address, or with null when the user leaves without a film. */
  end: (uri: string | null) => void;
  fail: (error: Error) => void;
}

/** The app's own camera, which `FilmCameraHost` draws while a film is wanted. */
export const filmCamera = createStore<{ wanted: WantedFilm | null }>({ wanted: null });
endsWithSession(() => filmCamera.current().wanted?.end(null));

/** Lets the user take a film that is small enough to be sent: Android's own camera can't be told how large it may be. */
export async function recordFilm(): Promise<string | null> {
  // The camera takes one film at a time, and a film that was begun goes on.
  if (filmCamera.current().wanted) return null;
  const film = new Promise<string | null>((end, fail) => filmCamera.change({ wanted: { end, fail } }));
  return film.finally(() => filmCamera.change({ wanted: null }));
}
