import { Linking } from 'react-native';

import { showAlert } from './alert';

/** Opens the way to a place in one of these apps. The place is given as "40.7,-74". */
export const directionsIn = {
  appleMaps: (place: string) =>
    openApp(`maps://?daddr=${place}&dirflg=d`, 'Apple Maps not available on this device.'),
  googleMaps: (place: string) => openLink(`https://www.google.com/maps/dir/?api=1&destination=${place}`),
  waze: (place: string) =>
    openApp(
      `https://waze.com/ul?ll=${place}&navigate=yes`,
      'Waze not available',
      'Please install Waze to use this option.',
    ),
  what3Words: (place: string) => openLink(`https://what3words.com/nav?coordinates=${place}`),
};

export type NavigationApp = keyof typeof directionsIn;

async function openApp(link: string, failure: string, advice?: string): Promise<void> {
  if (await Linking.canOpenURL(link).catch(() => false)) await openLink(link);
  else showAlert(failure, advice);
}

async function openLink(link: string): Promise<void> {
  // Every screen that offers directions also shows the place, so a phone that can't open the link needs no message.
  await Linking.openURL(link).catch(() => {});
}
