const path = require('node:path');

const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The empty app uses the same packages as ours, so that only the apps themselves differ.
config.watchFolders = [path.join(__dirname, '../../node_modules')];

module.exports = config;
