const { FENDLES_UPDATES_URL: url, FENDLES_UPDATES_CERTIFICATE: certificate } = process.env

/** `app.json`, and where new code comes from. Without a certificate anybody could send some. */
module.exports = ({ config }) => ({
  ...config,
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
