import type { Extension } from '@codemirror/state'
import { EditorView } from '@codemirror/view'
import { forgetAbsentPictures, picturesToAskFor } from './filesInText'

/** Asks for each picture when it becomes visible, but only once until `forgetAbsentPictures`. */
export function pictureRequests(ask: (id: string) => void): Extension {
  const requested = new Set<string>()
  return EditorView.updateListener.of(({ view, transactions }) => {
    const effects = transactions.flatMap((transaction) => transaction.effects)
    if (effects.some((effect) => effect.is(forgetAbsentPictures))) requested.clear()
    // Wait a frame, because restoring the scroll position briefly draws all pictures above it.
    requestAnimationFrame(() => {
      for (const id of picturesToAskFor(view)) {
        if (!requested.has(id)) ask(id)
        requested.add(id)
      }
    })
  })
}
