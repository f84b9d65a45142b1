export type ChoiceMenu = {
  title?: string
  message?: string
  options: string[]
  cancelButtonIndex?: number
  destructiveButtonIndex?: number | number[]
  /** Called as soon as the menu starts to close, with the same index as `onChoose`. */
  onClosing?(index?: number): void
}

/** Android alerts can't have more buttons than this. */
const MAX_ALERT_BUTTONS = 3

const DISMISSED = -1

function cancelRow({ options, cancelButtonIndex }: ChoiceMenu): number | undefined {
  return isRow(options, cancelButtonIndex) ? cancelButtonIndex : undefined
}

export function destructiveRows({ options, destructiveButtonIndex = [] }: ChoiceMenu): number[] {
  return [destructiveButtonIndex].flat().filter((index) => isRow(options, index))
}

/** Converts a menu for a bottom sheet, which needs no cancel option, because dismissing the sheet cancels. */
export function buildSheetMenu(menu: ChoiceMenu) {
  const cancel = cancelRow(menu)
  const destructive = new Set(destructiveRows(menu))
  const menuIndexes = [...menu.options.keys()].filter((index) => index !== cancel)
  const toCallerIndex = (answer: number) => menuIndexes[answer] ?? cancel
  return {
    title: menu.title,
    message: menu.message,
    options: menu.options.filter((_, index) => index !== cancel),
    destructiveButtonIndex: [...menuIndexes.keys()].filter((row) =>
      destructive.has(menuIndexes[row] ?? -1),
    ),
    cancelButtonIndex: DISMISSED,
    /** Converts an answer of the sheet to the index in `menu`. */
    toCallerIndex,
    onClosing: (answer: number) => menu.onClosing?.(toCallerIndex(answer)),
  }
}

type AlertButton = {
  text: string
  index: number
  style: 'cancel' | 'destructive' | 'default'
}

/** Null if the menu has too many options for an alert. */
export function alertFallbackButtons(menu: ChoiceMenu): AlertButton[] | null {
  if (menu.options.length > MAX_ALERT_BUTTONS) return null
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
