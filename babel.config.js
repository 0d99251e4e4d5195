module.exports = (api) => ({
  presets: [['babel-preset-expo', { web: { worklets: false, reanimated: false } }]],
  // Phones run worklets on a thread of their own, from their source text. In the browser that text is dead weight.
  plugins: api.caller((caller) => caller?.platform === 'web')
    ? [['react-native-worklets/plugin', { omitNativeOnlyData: true, substituteWebPlatformChecks: true }]]
    : [],
  // Jest can't run `import()`, so it becomes a `require`.
  env: { test: { plugins: ['dynamic-import-node'] } },
});
