import * as Updates from 'expo-updates'
import type { UpdatesPort } from './updatesPort'

const CHANNEL_HEADER = 'expo-channel-name'

/** Used as the id of a rollback to the code installed with the app, which has no id of its own. */
const AS_INSTALLED = 'as installed'

/** Null in development and in builds without code updates. */
export const updates: UpdatesPort | null =
  Updates.isEnabled && !__DEV__
    ? {
        channel: Updates.channel,
        runtimeVersion: Updates.runtimeVersion ?? '',
        madeAt: Updates.isEmbeddedLaunch ? null : (Updates.createdAt?.getTime() ?? null),
        getState: () => {
          const context = Updates.latestContext
          const { isUpdateAvailable, isUpdatePending, latestManifest, downloadedManifest } = context
          return {
            available: isUpdateAvailable ? (latestManifest?.id ?? AS_INSTALLED) : null,
            isDownloading: context.isDownloading,
            ready: isUpdatePending ? (downloadedManifest?.id ?? AS_INSTALLED) : null,
          }
        },
        subscribe: (listener) => {
          const subscription = Updates.addUpdatesStateChangeListener(listener)
          return () => subscription.remove()
        },
        check: async () => (await Updates.checkForUpdateAsync()).isAvailable,
        download: async () => void (await Updates.fetchUpdateAsync()),
        restart: () => Updates.reloadAsync(),
        follow: (channel) =>
          Updates.setUpdateRequestHeadersOverride(
            channel === null ? null : { [CHANNEL_HEADER]: channel },
          ),
      }
    : null
