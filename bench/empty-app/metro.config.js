const path = require('node:path');

const { getDefaultConfig } = require('expo/metro-config');

const config = getDefaultConfig(__dirname);

// The packages are those of the app itself.
config.watchFolders = [path.join(__dirname, '../../node_modules')];

module.exports = config;
