import { defineConfig } from 'eslint/config';
import expo from 'eslint-config-expo/flat.js';
import prettier from 'eslint-config-prettier';

/** The app's layers from the top down: a layer imports only from those after it. */
const layers = ['app', 'screens', 'components', 'contexts', 'api', 'services', 'theme', 'lib'];

const layerZones = layers.slice(1).map((layer, index) => ({
  target: `./src/${layer}`,
  from: layers.slice(0, index + 1).map((above) => `./src/${above}`),
  message: `${layer} lies below this layer: move what both need down, or pass it in.`,
}));

export default defineConfig([
  { ignores: ['dist/**', '.expo/**', '.data/**', 'android/**', 'ios/**', 'test-results/**'] },
  expo,
  prettier,
  {
    rules: {
      'import/order': [
        'error',
        {
          'newlines-between': 'always-and-inside-groups',
          groups: [['builtin', 'external'], 'internal', ['parent', 'sibling', 'index']],
        },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,tsx}'],
    rules: { 'import/no-restricted-paths': ['error', { zones: layerZones }] },
  },
]);
