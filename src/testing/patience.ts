import { configure } from '@testing-library/react-native';
// Replaces the gesture handler's native code, which tests can't run.
import 'react-native-gesture-handler/jestSetup';

// On a busy machine a screen may take seconds to follow.
configure({ asyncUtilTimeout: 10_000 });
