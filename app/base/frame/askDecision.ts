import type { Decision } from '@fendles/core/wording/decision'
import { showAlert } from '@fendles/design/menus/showAlert'

export function askDecision({ title, body, buttons }: Decision, onConfirm: () => void): void {
  const [cancel, confirm] = buttons
  showAlert({
    title,
    message: body,
    buttons: [
      { text: cancel.label, style: cancel.style },
      { text: confirm.label, style: confirm.style, onPress: onConfirm },
    ],
  })
}

export function askToConfirm({ title, body, buttons }: Decision): Promise<boolean> {
  return new Promise((resolve) => {
    showAlert({
      title,
      message: body,
      buttons: buttons.map(({ label, style }) => ({
        text: label,
        style,
        onPress: () => resolve(style !== 'cancel'),
      })),
      onDismiss: () => resolve(false),
    })
  })
}
