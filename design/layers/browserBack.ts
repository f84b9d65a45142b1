import { forgetTap, layersChanged } from './strayTap'

/** Handles going back. Returns false to pass it on to the layer below. */
type Answer = () => boolean

/** The handlers of open layers. The one opened last comes last. */
let answers: readonly Answer[] = []

/** Registers a handler for going back. Returns a function that removes it. */
export function answerBack(answer: Answer): () => void {
  if (answers.length === 0) keepAStepBelow()
  answers = [...answers, answer]
  layersChanged()
  return () => {
    layersChanged()
    answers = answers.filter((other) => other !== answer)
  }
}

function isAnswered(): boolean {
  return answers.findLast((answer) => answer()) !== undefined
}

/**
 * Called before any other code of the app. Chromium calls listeners on `window` in the order they were added,
 * even capturing ones, so later ones would run after the router's.
 */
export function listenToBrowser(): void {
  window.addEventListener('popstate', answerButton, { capture: true })
  for (const name of ['keydown', 'keyup'] as const) {
    // Captured, because text fields stop these events.
    window.addEventListener(name, answerEscape, { capture: true })
  }
  steps?.addEventListener('navigate', ({ destination, userInitiated, navigationType }) => {
    if (navigationType !== 'traverse') return
    const by = destination.index - (steps.currentEntry?.index ?? 0)
    lastStep = { by, isPersons: userInitiated }
    if (userInitiated) forgetTap()
  })
}

/** Not available in every browser. Without it, the app's own history changes can't be told from the person's. */
const steps = 'navigation' in window ? window.navigation : null
let lastStep = { by: -1, isPersons: true }

let isReturning = false

/** The browser has already gone back, so return to the page it came from. */
function answerButton(event: PopStateEvent): void {
  if (isReturning) {
    isReturning = false
    event.stopImmediatePropagation()
  } else if (lastStep.isPersons && isAnswered()) {
    isReturning = true
    event.stopImmediatePropagation()
    history.go(-lastStep.by)
  } else if (lastStep.by < 0 && event.state?.[IS_LOWEST_KEY]) {
    history.back()
  }
}

const IS_LOWEST_KEY = 'isLowest'

/**
 * On the first page of the app, the back button would leave the app without calling any handler. So this adds a
 * second history entry for the page, which is skipped when the person really leaves.
 */
function keepAStepBelow(): void {
  const here = steps?.currentEntry
  if (!here || steps.entries()[here.index - 1]?.sameDocument) return
  const { state } = history
  history.replaceState({ ...state, [IS_LOWEST_KEY]: true }, '')
  history.pushState(state, '')
}

let isEscapeAnswered = false

/** Stops other listeners from receiving an Escape that was handled, including its keyup event. */
function answerEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.isComposing) return
  if (event.type === 'keydown') isEscapeAnswered = isAnswered()
  if (!isEscapeAnswered) return
  // The tap detection doesn't receive this key event, so reset it here.
  forgetTap()
  event.preventDefault()
  event.stopImmediatePropagation()
}
