import { forgetTap, layersChanged } from './strayTap'

/** Gives false where going back belongs to what lies below. */
type Answer = () => boolean

/** What answers in place of the page. The last one came up last. */
let answers: readonly Answer[] = []

/** Returns the way to stop answering. */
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
 * Called by the app's first code. For events of its own, Chromium asks a window's listeners in the
 * order in which they came, also those that capture: later ones would hear them after the router.
 */
export function listenToBrowser(): void {
  window.addEventListener('popstate', answerButton, { capture: true })
  for (const name of ['keydown', 'keyup'] as const) {
    // Captured, because a text field keeps its keys to itself.
    window.addEventListener(name, answerEscape, { capture: true })
  }
  steps?.addEventListener('navigate', ({ destination, userInitiated, navigationType }) => {
    if (navigationType !== 'traverse') return
    const by = destination.index - (steps.currentEntry?.index ?? 0)
    lastStep = { by, isPersons: userInitiated }
    if (userInitiated) forgetTap()
  })
}

/** Not in every browser. Without it, the app's own steps back can't be told from the person's. */
const steps = 'navigation' in window ? window.navigation : null
let lastStep = { by: -1, isPersons: true }

let isReturning = false

/** The browser has gone already, and goes to where it was again. */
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
 * From the first page that the app shows, the button would leave the app without asking anybody. So
 * the page stands there twice, and whoever leaves it passes the lower one by.
 */
function keepAStepBelow(): void {
  const here = steps?.currentEntry
  if (!here || steps.entries()[here.index - 1]?.sameDocument) return
  const { state } = history
  history.replaceState({ ...state, [IS_LOWEST_KEY]: true }, '')
  history.pushState(state, '')
}

let isEscapeAnswered = false

/** Nobody else hears of an Escape that was answered, nor of the key's coming up again. */
function answerEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.isComposing) return
  if (event.type === 'keydown') isEscapeAnswered = isAnswered()
  if (!isEscapeAnswered) return
  // Whoever counts taps doesn't hear of the key.
  forgetTap()
  event.preventDefault()
  event.stopImmediatePropagation()
}
