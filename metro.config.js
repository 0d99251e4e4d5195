const { subscribe } = require('node:diagnostics_channel');

const { getDefaultConfig } = require('expo/metro-config');

// On a phone, Expo's own fetch takes an answer that broke off for a complete one. React Native's fetch reports the error.
process.env.EXPO_PUBLIC_USE_RN_FETCH ??= '1';

const config = getDefaultConfig(__dirname);

// Settings are written into the bundle, so a bundle that was built with other settings must not come from the cache.
const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
config.cacheVersion = JSON.stringify(settings.sort());

// A module runs only when one of its exports is first used, so the start does only what the first screen needs.
config.transformer.getTransformOptions = async () => ({
  transform: { experimentalImportSupport: true, inlineRequires: true },
});

// What the back end and the journeys write is no part of the app.
config.resolver.blockList.push(/[\\/](\.data|test-results)[\\/]/);

// The database in the browser is a WebAssembly module that needs shared memory, which only isolated pages get.
// Expo's server answers for the first page before Metro's own middleware, so the headers are set as a request arrives.
config.resolver.assetExts.push('wasm');
subscribe('http.server.request.start', ({ response }) => {
  response.setHeader('Cross-Origin-Opener-Policy', 'same-origin');
  response.setHeader('Cross-Origin-Embedder-Policy', 'credentialless');
});

module.exports = config;
