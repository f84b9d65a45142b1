const { withPodfileProperties } = require('expo/config-plugins')

const { FENDLES_UPDATES_URL: url, FENDLES_UPDATES_CERTIFICATE: certificate } = process.env
const { EXPO_PUBLIC_ANDROID_MAPS_KEY: androidGoogleMapsApiKey } = process.env

/** `app.json`, the key to Android's maps, and where new code comes from. Without a certificate anybody could send some. */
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

/** For iPhones, `expo-updates` takes the headers of the system's SQLite, which clash with those of `op-sqlite`. */
function withBuildableUpdates(app) {
  return withPodfileProperties(app, (file) => {
    file.modResults['expo.updates.useThirdPartySQLitePod'] = 'true'
    return file
  })
}
