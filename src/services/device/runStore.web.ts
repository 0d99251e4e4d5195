export { secureStore as runStore } from './secureStore';
