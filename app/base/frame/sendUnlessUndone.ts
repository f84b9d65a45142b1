import { UNDO_WINDOW_MS } from '@fendles/core/ids/limits'
import { ACTION } from '@fendles/core/wording/action'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage, withdrawOffer } from './appMessage'

type Removal = {
  /** What was done: "Chat deleted". */
  did: string
  undo(): void
  /** Makes the change final. Shows its own errors. */
  send(): Promise<void>
}

/**
 * For changes that can't be undone once the server knows about them: the request is sent only after the Undo button
 * has disappeared.
 */
export function sendUnlessUndone({ did, undo, send }: Removal): void {
  const offer = {
    label: ACTION.undo,
    onPress() {
      clearTimeout(deadline)
      undo()
    },
  }
  const deadline = setTimeout(() => {
    // An error may be covering the message. Without this, it would return with an Undo button that no longer works.
    withdrawOffer(offer)
    void send()
  }, UNDO_WINDOW_MS)
  showMessage({ kind: 'receipt', text: receipt({ did }), action: offer })
}
