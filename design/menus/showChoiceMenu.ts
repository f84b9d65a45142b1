import { alertFallbackButtons, buildAndroidChoiceMenu, type ChoiceMenu } from './choiceMenu'
import { showAlert } from './showAlert'

/** What a sheet shows of a menu. */
export type MenuForm = Omit<ReturnType<typeof buildAndroidChoiceMenu>, 'toCallerIndex'>

/** Shows a menu as a bottom sheet and calls back once, with the chosen row or `cancelButtonIndex`. */
export type OpenMenuSheet = (menu: MenuForm, onAnswer: (answer: number) => void) => void

let openSheet: OpenMenuSheet | null = null

/** Makes menus open in this sheet until the returned function is called. */
export function hostChoiceMenus(sheet: OpenMenuSheet): () => void {
  openSheet = sheet
  return () => {
    if (openSheet === sheet) openSheet = null
  }
}

/**
 * Opens the app's one action menu; `onChoose` gets the index of the chosen option. Before the app
 * is ready to show its sheets, the platform's alert stands in for short menus.
 */
export function showChoiceMenu(menu: ChoiceMenu, onChoose: (index?: number) => void): void {
  if (openSheet === null) {
    showAsAlert(menu, onChoose)
    return
  }
  const { toCallerIndex, ...sheet } = buildAndroidChoiceMenu(menu)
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
