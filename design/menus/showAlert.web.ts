import { palettes } from '../palettes'
import { radius, space } from '../tokens'
import { textStyle } from '../type/typeScale'
import type { AlertChoice, AlertWords } from './showAlert'

const { light, dark } = palettes

/**
 * The browser's own modal dialog: it holds the focus, gives it back and closes with Escape. Like a
 * phone's alert it follows the system's light or dark mode.
 */
export function showAlert({ title, message, buttons, onDismiss }: AlertWords): void {
  const dialog = element('dialog', {
    colorScheme: 'light dark',
    background: `light-dark(${light.float}, ${dark.float})`,
    color: `light-dark(${light.ink}, ${dark.ink})`,
    width: 'min(20em, 80vw)',
    border: 'none',
    borderRadius: `${radius.lg}px`,
    padding: `${space.s6}px`,
    // Dims the page around the dialog.
    boxShadow: `0 0 0 100vmax ${light.scrim}`,
  })
  const close = () => {
    dialog.close()
    dialog.remove()
  }
  const row = element('div', { display: 'flex', flexWrap: 'wrap', justifyContent: 'end' })
  for (const choice of buttons ?? [{ text: 'OK' }]) {
    const button = choiceButton(choice)
    button.addEventListener('click', () => {
      close()
      choice.onPress?.()
    })
    row.append(button)
  }
  dialog.role = 'alertdialog'
  dialog.ariaLabel = title || message || null
  if (title) dialog.append(words(title, 'headline'))
  if (message) dialog.append(words(message, 'callout'))
  dialog.append(row)
  dialog.addEventListener('cancel', () => {
    close()
    onDismiss?.()
  })
  document.body.append(dialog)
  dialog.showModal()
}

function words(text: string, style: 'headline' | 'callout'): HTMLElement {
  const paragraph = element('p', { ...font(style), margin: `0 0 ${space.s3}px` })
  paragraph.textContent = text
  return paragraph
}

function choiceButton({ text, style }: AlertChoice): HTMLElement {
  const ink = style === 'destructive' ? 'danger' : 'accent'
  const button = element('button', {
    ...font('subhead'),
    color: `light-dark(${light[ink]}, ${dark[ink]})`,
    background: 'none',
    border: 'none',
    borderRadius: `${radius.sm}px`,
    outlineColor: 'currentColor',
    cursor: 'pointer',
    padding: `${space.s3}px`,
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
