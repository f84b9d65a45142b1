const { withPodfileProperties } = require('expo/config-plugins')

const { FENDLES_UPDATES_URL: url, FENDLES_UPDATES_CERTIFICATE: certificate } = process.env
const { EXPO_PUBLIC_ANDROID_MAPS_KEY: androidGoogleMapsApiKey } = process.env

/**
 * Adds the key for Android's maps and the address of code updates to `app.json`. Updates are off without a certificate,
 * so that the app never runs code that we haven't signed.
 */
module.exports = ({ config }) =>
  withBuildableUpdates({
    ...config,
    plugins: [...config.plugins, ['react-native-maps', { androidGoogleMapsApiKey }]],
    runtimeVersion: { policy: 'appVersion' },
    updates:
      url && certificate
        ? {
            url,
            codeSigningCertificate: certificate,
            codeSigningMetadata: { keyid: 'main', alg: 'rsa-v1_5-sha256' },
            requestHeaders: { 'expo-channel-name': 'main' },
          }
        : { enabled: false },
  })

/** Without this, `expo-updates` uses the headers of the iPhone's own SQLite, which clash with those of `op-sqlite`. */
function withBuildableUpdates(app) {
  return withPodfileProperties(app, (file) => {
    file.modResults['expo.updates.useThirdPartySQLitePod'] = 'true'
    return file
  })
}
