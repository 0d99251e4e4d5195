import { registerRootComponent } from 'expo';

// This comes first, so that all requests go through it.
import './src/services/device/promptFetch';
import { App } from './src/app/App';
// The splash picture that the system shows stays until the app can be drawn.
import './src/app/systemSplash';
// The system may start the app only to run a task in the background, so these tasks must be known before anything is drawn.
import './src/services/location/backgroundTasks';

registerRootComponent(App);
