import { createListeners } from '@fendles/core/values/createListeners'
import type { UpdatesPort } from '../../base/platform/updates/updatesPort'
import type { Restarter } from './createRestarter'

const FOREGROUND_CHECK_DELAY_MS = 2000
const CHECK_THROTTLE_MS = 60_000
/**
 * If an update is ready and the person was away for this long, the app restarts when they return, unless it is busy.
 */
const IDLE_AUTO_APPLY_MS = 10 * 60_000
const MAX_AUTO_DOWNLOADS = 2
const AUTO_DOWNLOAD_RETRY_DELAY_MS = 30_000

/** "after_save" means that the app will restart as soon as running work has ended. */
export type UpdateNews = 'none' | 'ready' | 'after_save' | 'restarting'

export type UpdateWatch = ReturnType<typeof createUpdateWatch>

/** Checks for updates and downloads them while the app is in use. */
export function createUpdateWatch(
  updates: UpdatesPort,
  restarter: Restarter,
  isBusy: () => boolean,
) {
  const { subscribe, tell } = createListeners()
  let dismissed: string | null = null
  let leftAt: number | null = null
  let checkedAt = Number.NEGATIVE_INFINITY
  let downloads = { of: '', count: 0 }
  let nextDownload: ReturnType<typeof setTimeout> | undefined
  let nextCheck: ReturnType<typeof setTimeout> | undefined

  function check(): void {
    checkedAt = Date.now()
    // If the downloads failed for lack of a network, there may be one now.
    downloads.count = 0
    // The result arrives through `updates.subscribe`.
    updates.check().catch(() => {})
  }

  function downloadAvailable(): void {
    clearTimeout(nextDownload)
    const { available, isDownloading, ready } = updates.getState()
    if (available === null || isDownloading || ready !== null) return
    if (downloads.of !== available) downloads = { of: available, count: 0 }
    if (downloads.count === MAX_AUTO_DOWNLOADS) return
    const download = () => {
      downloads.count += 1
      updates.download().catch(downloadAvailable)
    }
    // The first download starts immediately, because `count` is 0.
    nextDownload = setTimeout(download, downloads.count && AUTO_DOWNLOAD_RETRY_DELAY_MS)
  }

  updates.subscribe(() => {
    downloadAvailable()
    tell()
  })
  restarter.subscribe(tell)
  downloadAvailable()
  check()

  return {
    getNews(): UpdateNews {
      const restart = restarter.getState()
      if (restart !== 'none') return restart === 'waiting' ? 'after_save' : 'restarting'
      const { ready } = updates.getState()
      return ready === null || ready === dismissed ? 'none' : 'ready'
    },

    subscribe,

    apply(): void {
      restarter.request()
    },

    dismiss(): void {
      dismissed = updates.getState().ready
      restarter.forget()
      tell()
    },

    /** Call this when the app goes to the background. */
    left(): void {
      leftAt ??= Date.now()
    },

    returned(): void {
      const awayMs = leftAt === null ? 0 : Date.now() - leftAt
      leftAt = null
      clearTimeout(nextCheck)
      if (restarter.getState() !== 'none') return
      const isReady = updates.getState().ready !== null
      if (isReady && awayMs >= IDLE_AUTO_APPLY_MS && !isBusy()) {
        restarter.request()
        return
      }
      nextCheck = setTimeout(() => {
        const isDue = Date.now() - checkedAt >= CHECK_THROTTLE_MS
        if (isDue && restarter.getState() === 'none') check()
      }, FOREGROUND_CHECK_DELAY_MS)
    },
  }
}
