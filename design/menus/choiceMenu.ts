/** A short list of things to do, answered by the index of the chosen one. */
export type ChoiceMenu = {
  title?: string
  message?: string
  options: string[]
  cancelButtonIndex?: number
  destructiveButtonIndex?: number | number[]
}

/** The most options, the cancel row included, that the platform's alert can stand in for. */
const ALERT_MAX_BUTTONS = 3

/** What the bottom sheet answers when it's dismissed. */
const ANDROID_DISMISSED = -1

/** The menu's cancel row, if it has one. */
function cancelRow({ options, cancelButtonIndex }: ChoiceMenu): number | undefined {
  return isRow(options, cancelButtonIndex) ? cancelButtonIndex : undefined
}

export function destructiveRows({ options, destructiveButtonIndex = [] }: ChoiceMenu): number[] {
  return [destructiveButtonIndex].flat().filter((index) => isRow(options, index))
}

/** The menu as Android's bottom sheets have it: without a cancel row, because dismissing cancels. */
export function buildAndroidChoiceMenu(menu: ChoiceMenu) {
  const cancel = cancelRow(menu)
  const destructive = new Set(destructiveRows(menu))
  const shown = [...menu.options.keys()].filter((index) => index !== cancel)
  return {
    title: menu.title,
    message: menu.message,
    options: menu.options.filter((_, index) => index !== cancel),
    destructiveButtonIndex: [...shown.keys()].filter((at) => destructive.has(shown[at] ?? -1)),
    cancelButtonIndex: ANDROID_DISMISSED,
    /** From an answer of the sheet to the index in `menu`. */
    toCallerIndex: (answer: number) => shown[answer] ?? cancel,
  }
}

type AlertButton = {
  text: string
  index: number
  style: 'cancel' | 'destructive' | 'default'
}

/** The menu as buttons of an alert, or null where they are too many. */
export function alertFallbackButtons(menu: ChoiceMenu): AlertButton[] | null {
  if (menu.options.length > ALERT_MAX_BUTTONS) return null
  const cancel = cancelRow(menu)
  const destructive = destructiveRows(menu)
  const styleOf = (index: number) => {
    if (index === cancel) return 'cancel'
    return destructive.includes(index) ? 'destructive' : 'default'
  }
  return menu.options.map((text, index) => ({ text, index, style: styleOf(index) }))
}

function isRow(options: readonly string[], index: number | undefined): boolean {
  return index !== undefined && Number.isInteger(index) && index >= 0 && index < options.length
}
