import { showMessage } from '../../base/frame/appMessage'
import {
  isUpdateRestartHeld,
  subscribeUpdateRestartHold,
} from '../../base/platform/updates/restartHold'
import { createRestarter } from './createRestarter'

const MESSAGE_MS = 60_000

const restarter = createRestarter(async () => location.reload(), {
  isBusy: isUpdateRestartHeld,
  subscribe: subscribeUpdateRestartHold,
})

/**
 * Shows a message if the server no longer has a file that this page needs. Some parts of the app are only loaded when
 * they are needed, and the server deletes those of earlier versions after some weeks.
 */
export function offerReload(): void {
  // Captured, because the errors of scripts that fail to load don't bubble.
  addEventListener('error', ({ target }) => void offerIfGone(target), { capture: true })
}

async function offerIfGone(target: EventTarget | null): Promise<void> {
  if (!(target instanceof HTMLScriptElement)) return
  // Loading also fails without a network, but then the file may still be there.
  const answer = await fetch(target.src, { method: 'HEAD' }).catch(() => null)
  if (answer?.status !== 404) return
  showMessage({
    kind: 'receipt',
    text: 'Fendles was updated',
    // The message stays until the page reloads.
    action: { label: 'Reload', onPress: () => new Promise(() => restarter.request()) },
    minWindowMs: MESSAGE_MS,
  })
}
