module.exports = {
  presets: ['babel-preset-expo'],
  // Jest can't load anything later than at the start of a module, but by require.
  env: { test: { plugins: ['dynamic-import-node'] } },
};
