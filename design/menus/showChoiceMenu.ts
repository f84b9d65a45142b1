import { alertFallbackButtons, buildSheetMenu, type ChoiceMenu } from './choiceMenu'
import { showAlert } from './showAlert'

export type MenuContent = Omit<ReturnType<typeof buildSheetMenu>, 'toCallerIndex'>

/** Calls `onAnswer` once, with the chosen index or `cancelButtonIndex`. */
export type OpenMenuSheet = (menu: MenuContent, onAnswer: (answer: number) => void) => void

let openSheet: OpenMenuSheet | null = null

/** Sets the sheet in which menus open, until the returned function is called. */
export function hostChoiceMenus(sheet: OpenMenuSheet): () => void {
  openSheet = sheet
  return () => {
    if (openSheet === sheet) openSheet = null
  }
}

/**
 * Opens a menu. `onChoose` gets the index of the chosen option, or of the cancel option if the menu is dismissed. It is
 * called when the menu has closed, so that another one can open.
 * Before the app can show sheets, short menus open as an alert.
 */
export function showChoiceMenu(
  menu: ChoiceMenu,
  onChoose: (index?: number) => void = () => {},
): void {
  if (openSheet === null) {
    showAsAlert(menu, (index) => {
      menu.onClosing?.(index)
      onChoose(index)
    })
    return
  }
  const { toCallerIndex, ...sheet } = buildSheetMenu(menu)
  openSheet(sheet, (answer) => {
    const index = toCallerIndex(answer)
    if (index !== undefined) onChoose(index)
  })
}

function showAsAlert(menu: ChoiceMenu, onChoose: (index?: number) => void): void {
  const buttons = alertFallbackButtons(menu)
  if (buttons === null) {
    showAlert({ title: 'That menu could not open', message: 'Try again in a moment.' })
    return
  }
  showAlert({
    title: menu.title ?? '',
    message: menu.message,
    buttons: buttons.map(({ text, style, index }) => ({
      text,
      style,
      onPress: () => onChoose(index),
    })),
    onDismiss: () => onChoose(menu.cancelButtonIndex),
  })
}
