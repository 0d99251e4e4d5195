import { createContext } from 'react';
import type { View } from 'react-native';

/** Brings a part of the screen into sight. Each `Screen` that scrolls gives its own. */
export const ScrollToContext = createContext<(target: Pick<View, 'measureLayout'>) => void>(() => {});
