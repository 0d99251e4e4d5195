import { configure } from '@testing-library/react-native';
// Gestures are native code.
import 'react-native-gesture-handler/jestSetup';

// On a busy machine a screen may take seconds to follow.
configure({ asyncUtilTimeout: 10_000 });
