import type { NativeStackNavigationOptions } from '@react-navigation/native-stack';

/** Ways to present a screen, for the tables of routes. A route without options is a card that slides in from the right. */

export const plainCard: NativeStackNavigationOptions = { animation: 'default' };

export const risingCard: NativeStackNavigationOptions = { animation: 'slide_from_bottom' };

export const modal: NativeStackNavigationOptions = {
  presentation: 'modal',
  animation: 'slide_from_bottom',
};

export const fullScreenModal: NativeStackNavigationOptions = {
  presentation: 'fullScreenModal',
  animation: 'slide_from_bottom',
};

export const sheet: NativeStackNavigationOptions = {
  presentation: 'formSheet',
  animation: 'default',
  sheetAllowedDetents: [0.75, 1],
  sheetGrabberVisible: true,
  sheetCornerRadius: 20,
};

/** A card below the stack's own header. */
export function titled(title: string): NativeStackNavigationOptions {
  return { headerShown: true, title };
}
