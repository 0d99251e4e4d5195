import type { Routes } from '@/lib/navigation/routes';

import { GalleryScreen } from './GalleryScreen';

/** The pieces that screens are made of, for whoever builds one. Only development builds lead there. */
export type GalleryRoutes = { Gallery: undefined };

export const galleryRoutes: Routes<GalleryRoutes> = {
  Gallery: { getComponent: () => GalleryScreen },
};
