import { UNDO_WINDOW_MS } from '@fendles/core/ids/limits'
import { ACTION } from '@fendles/core/wording/action'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage, withdrawOffer } from './appMessage'

type Removal = {
  /** What was done: "Chat deleted". */
  did: string
  undo(): void
  /** Makes it final. It reports its own failures. */
  send(): Promise<void>
}

/** For what nobody could bring back once the server has heard of it: that waits until the offer is over. */
export function sendUnlessUndone({ did, undo, send }: Removal): void {
  const offer = {
    label: ACTION.undo,
    onPress() {
      clearTimeout(deadline)
      undo()
    },
  }
  const deadline = setTimeout(() => {
    // A failure may have pushed the message aside, and it would come back too late.
    withdrawOffer(offer)
    void send()
  }, UNDO_WINDOW_MS)
  showMessage({ kind: 'receipt', text: receipt({ did }), action: offer })
}
