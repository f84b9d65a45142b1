import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { isOffered, showMessage, subscribeMessage } from './appMessage'

const NOT_UNDONE = failure({ verb: 'undo', object: 'that' })

type Removal = {
  /** For example "Chat deleted". */
  did: string
  undo(): void
  /** Shows its own errors. */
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
      // The button can still be pressed while it fades out. By then, the request has been sent.
      if (!isOffered(offer)) return showMessage({ kind: 'failure', text: NOT_UNDONE })
      stop()
      undo()
    },
  }
  showMessage({ kind: 'receipt', text: receipt({ did }), action: offer })
  const stop = subscribeMessage(() => {
    // While an error covers the message, Undo is still offered, because the message can return.
    if (isOffered(offer)) return
    stop()
    void send()
  })
}
