import { guardedFor } from '@/components/states/Guarded';
import type { AccessTest } from '@/contexts/session/useAccessGuard';

const EDITOR_LEVEL = 6;

export const mayEditContent: AccessTest = (_, level) => level >= EDITOR_LEVEL;

export const forEditors = guardedFor({ feature: 'Support Hub Content', test: mayEditContent });
