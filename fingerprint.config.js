/** What doesn't count in the fingerprint of the native code. A phone takes only updates with the one that its own app has. */
module.exports = {
  // While the app is built, Kotlin keeps a file with a random name there.
  ignorePaths: ['**/.kotlin/**/*'],
  sourceSkips: ['ExpoConfigVersions', 'PackageJsonScriptsAll', 'GitIgnore'],
};
