import { registerRootComponent } from 'expo';
import { Platform } from 'react-native';

// This comes first, so that all requests go through it.
import './src/services/device/promptFetch';
import { App } from './src/app/App';
// The splash picture that the system shows stays until the app can be drawn.
import './src/app/systemSplash';
// The system may start the app only to run a task in the background, so these tasks must be known before anything is drawn.
import './src/services/location/backgroundTasks';

registerRootComponent(App);

// If a function fails at a tap or in a timer, the app goes on, as in a browser: React Native would end all screens. This comes
// last, so that Expo still takes back a version that can't be loaded. What fails while the first screens are drawn leaves the
// error screen, which offers the next version.
if (!__DEV__ && Platform.OS !== 'web') ErrorUtils.setGlobalHandler((error) => console.error(error));
