export { useStatusInk } from '../basics/useColor';
export { inkOn } from '@/theme/ink';
