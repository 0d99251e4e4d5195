import { View } from 'react-native';

type Listener = (event: object) => void;

/** The video that is open. Tests report its state with `video.tell({ status: 'error' })`. */
export const video = {
  listeners: new Set<Listener>(),
  tell: (event: object) => video.listeners.forEach((listener) => listener(event)),
  play: jest.fn(),
  replaceAsync: jest.fn(async () => {}),
  addListener(_: string, listener: Listener) {
    video.listeners.add(listener);
    return { remove: () => void video.listeners.delete(listener) };
  },
};

export const useVideoPlayer = () => video;

export const VideoView = View;
