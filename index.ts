import { registerRootComponent } from 'expo';

import { App } from './src/app/App';
// The system's picture stays from the first moment until the app can be drawn.
import './src/app/systemSplash';
// The system starts the app for these tasks alone, so they must be known before anything is drawn.
import './src/services/location/backgroundTasks';

registerRootComponent(App);
