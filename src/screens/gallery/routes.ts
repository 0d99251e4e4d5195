import type { Routes } from '../../lib/routes';

/** The pieces that screens are made of, for whoever builds one. Only development builds lead there. */
export type GalleryRoutes = { Gallery: undefined };

export const galleryRoutes: Routes<GalleryRoutes> = {
  Gallery: { getComponent: () => require('./GalleryScreen').GalleryScreen },
};
