import type { ReplyThreadPanelProps } from './types';

export function ReplyThreadPanel(_: ReplyThreadPanelProps) {
  return null;
}
