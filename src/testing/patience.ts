import { configure } from '@testing-library/react-native';

// On a busy machine a screen may take seconds to follow.
configure({ asyncUtilTimeout: 10_000 });
