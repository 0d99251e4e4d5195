import { readdirSync } from 'node:fs';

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

const areaZones = readdirSync('src/screens').map((area) => ({
  target: `./src/screens/${area}`,
  from: './src/screens',
  except: [`./${area}`],
  message: 'Areas open each other by route name: move what both need to src/components.',
}));

/** A firm's server has no `local`, and the local back end no `production`: what both run imports neither. */
const backendZones = [
  {
    target: ['functions', 'pages', 'papers', 'server'].map((folder) => `./backend/${folder}`),
    from: ['./backend/local', './backend/production'],
    message: 'Both back ends run this: move what it needs to backend/server, or pass it in.',
  },
  {
    target: './backend/local',
    from: './backend/production',
    message: 'Move what both back ends need to backend/server.',
  },
  {
    target: './backend/production',
    from: './backend/local',
    message: "A firm's server has nothing of the local back end: move what both need to backend/server.",
  },
];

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
    rules: { 'import/no-restricted-paths': ['error', { zones: [...layerZones, ...areaZones] }] },
  },
  {
    files: ['backend/**/*.ts'],
    ignores: ['**/*.test.ts', 'backend/production/testing/**'],
    rules: { 'import/no-restricted-paths': ['error', { zones: backendZones }] },
  },
  {
    files: ['src/**/*.{ts,tsx}', 'packages/**/*.ts'],
    ignores: ['**/*.test.{ts,tsx}'],
    rules: {
      'no-restricted-properties': [
        'error',
        { property: 'toSorted', message: "The phone's JavaScript engine has none: sort a copy." },
      ],
    },
  },
  {
    files: ['src/**/*.{ts,tsx}'],
    ignores: ['src/lib/time/**', '**/*.test.{ts,tsx}'],
    rules: {
      'no-restricted-syntax': [
        'error',
        {
          selector:
            'MemberExpression[property.name=/^toLocale(Date|Time)String$|^DateTimeFormat$/], TSQualifiedName[right.name=/^DateTimeFormat/]',
          message: 'Dates and times are written in src/lib/time: see days.ts and time24.ts.',
        },
      ],
    },
  },
]);
