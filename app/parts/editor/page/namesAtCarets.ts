import type { Extension } from '@codemirror/state'
import { type EditorView, ViewPlugin } from '@codemirror/view'
import type { Awareness } from 'y-protocols/awareness'

/** If several measurements with the same key are requested, the editor only runs the last one. */
const MEASURE_KEY = { key: 'names in sight' }

/** Shows names at other people's carets while they type, and keeps them inside the page. */
export function namesAtCarets(awareness: Awareness): Extension {
  return ViewPlugin.define((view) => {
    function showWhoTypes({ updated }: { updated: number[] }): void {
      const states = updated.map((id) => awareness.getStates().get(id))
      const typing = new Set(states.map((state) => state?.typing && state.user?.name))
      for (const name of namesOn(view)) if (typing.has(name.textContent)) showAgain(name)
    }
    awareness.on('change', showWhoTypes)
    return {
      update: () => keepInSight(view),
      destroy: () => awareness.off('change', showWhoTypes),
    }
  })
}

const namesOn = (view: EditorView) => [
  ...view.contentDOM.querySelectorAll<HTMLElement>('.cm-ySelectionInfo'),
]

/** The editor reuses the element, so its animation must be restarted. */
function showAgain(name: HTMLElement): void {
  for (const animation of name.getAnimations()) {
    animation.currentTime = 0
    animation.play()
  }
}

function keepInSight(view: EditorView): void {
  const names = namesOn(view)
  if (names.length === 0) return
  view.requestMeasure({
    ...MEASURE_KEY,
    read() {
      const edge = view.scrollDOM.getBoundingClientRect().right
      return names.map((name) => {
        const moved = Number.parseFloat(name.style.marginLeft) || 0
        return Math.min(0, edge - (name.getBoundingClientRect().right - moved))
      })
    },
    write(moves) {
      for (const [index, name] of names.entries()) name.style.marginLeft = `${moves[index]}px`
    },
  })
}
