import { useWindowDimensions } from 'react-native';

/** Whether the texts of a card need its whole width: what stands beside them then goes below. */
export const useLargeText = () => useWindowDimensions().fontScale > 1.3;
