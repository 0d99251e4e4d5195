import { createElement } from 'react';

const FILLING = {
  position: 'absolute',
  inset: 0,
  width: '100%',
  height: '100%',
  objectFit: 'cover',
} as const;

export function FilmFrame({ uri }: { uri: string }) {
  return createElement('video', { src: `${uri}#t=0.1`, preload: 'metadata', muted: true, style: FILLING });
}
