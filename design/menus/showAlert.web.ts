import { handleGoingBack } from '../layers/browserBack'
import { closeBeforePage } from '../layers/closeBeforePage'
import { type Palette, palettes } from '../palettes'
import { radius, space } from '../tokens'
import { textStyle } from '../type/typeScale'
import { alertMode } from './alertMode'
import type { AlertChoice, AlertWording } from './showAlert'

const BUTTON_PADDING = space.s3

/** Uses the browser's modal dialog, which keeps the focus inside and restores it afterwards. */
export function showAlert({ title, message, buttons, onDismiss }: AlertWording): void {
  const color = palettes[alertMode()]
  const dialog = element('dialog', {
    background: color.sheet,
    color: color.ink,
    boxSizing: 'border-box',
    width: 'min(22em, 88vw)',
    border: 'none',
    borderRadius: `${radius.lg}px`,
    padding: `${space.s6}px`,
    // Dims the page behind the dialog.
    boxShadow: `0 0 0 100vmax ${color.scrim}`,
  })
  const close = () => {
    unregisterBack()
    unregisterClose()
    dialog.close()
    dialog.remove()
  }
  const dismiss = () => {
    close()
    onDismiss?.()
    return true
  }
  const choices = buttons ?? [{ text: 'OK' }]
  const row = element('div', {
    display: 'flex',
    flexWrap: 'wrap',
    justifyContent: 'end',
    // Aligns the buttons' text with the text above.
    margin: `0 -${BUTTON_PADDING}px -${BUTTON_PADDING}px`,
  })
  // More than two buttons are stacked, because a row of them would wrap at random places.
  if (choices.length > 2) Object.assign(row.style, { flexDirection: 'column', alignItems: 'end' })
  for (const choice of choices) {
    const button = choiceButton(choice, color)
    button.addEventListener('click', () => {
      close()
      choice.onPress?.()
    })
    row.append(button)
  }
  dialog.role = 'alertdialog'
  dialog.ariaLabel = title || message || null
  if (title) dialog.append(textLine(title, 'headline'))
  if (message) dialog.append(textLine(message, 'callout'))
  dialog.append(row)
  const unregisterBack = handleGoingBack(dismiss)
  const unregisterClose = closeBeforePage(dismiss)
  document.body.append(dialog)
  dialog.showModal()
}

function textLine(text: string, style: 'headline' | 'callout'): HTMLElement {
  const paragraph = element('p', {
    ...font(style),
    margin: `0 0 ${space.s3}px`,
    whiteSpace: 'pre-line',
  })
  paragraph.textContent = text
  return paragraph
}

function choiceButton({ text, style }: AlertChoice, color: Palette): HTMLElement {
  const button = element('button', {
    ...font('subhead'),
    color: style === 'destructive' ? color.danger : color.accent,
    background: 'none',
    border: 'none',
    borderRadius: `${radius.sm}px`,
    outlineColor: 'currentColor',
    cursor: 'pointer',
    minWidth: '44px',
    minHeight: '44px',
    padding: `${BUTTON_PADDING}px`,
    textAlign: 'end',
  })
  button.textContent = text
  return button
}

function font(style: 'headline' | 'callout' | 'subhead') {
  const { fontFamily, fontSize, lineHeight } = textStyle(style)
  return { fontFamily, fontSize: `${fontSize / 16}rem`, lineHeight: `${lineHeight / fontSize}` }
}

function element<Tag extends 'dialog' | 'div' | 'p' | 'button'>(
  tag: Tag,
  style: Partial<CSSStyleDeclaration>,
): HTMLElementTagNameMap[Tag] {
  const created = document.createElement(tag)
  Object.assign(created.style, style)
  return created
}
