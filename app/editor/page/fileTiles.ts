import { HELD, type SectionFile } from '@fendles/core/editor-messages/pageSections'
import { pressAndHold } from './pressAndHold'

/** A row of square tiles, each of which shows what a file is and how far it is. */
export function fileTiles(
  files: readonly SectionFile[],
  onPress: (key: string) => void,
): HTMLElement {
  const row = make('div', 'files')
  row.role = 'group'
  row.ariaLabel = 'Files'
  row.append(...files.map((file) => fileTile(file, onPress)))
  return row
}

function fileTile(file: SectionFile, onPress: (key: string) => void): HTMLElement {
  const tile = make('button', `file ${file.state}`)
  tile.type = 'button'
  tile.dataset.key = file.id
  tile.ariaLabel = file.label
  // The words keep the caret, and the phone its keyboard.
  tile.addEventListener('pointerdown', (event) => event.preventDefault())
  pressAndHold(tile, { press: () => onPress(file.id), hold: () => onPress(HELD + file.id) })
  const face = make('span', 'face')
  face.append(file.picture ? picture(file.picture) : make('span', 'type', file.type))
  if (file.length !== null) face.append(make('span', 'length', `▶ ${file.length}`.trim()))
  if (file.state !== 'sent') face.append(mark(file))
  if (file.more !== null) face.append(make('span', 'more', `+${file.more}`))
  tile.append(face)
  if (file.name !== null) tile.append(make('span', 'name', file.name))
  return tile
}

function picture(address: string): HTMLImageElement {
  const image = make('img', '')
  // Tiles are drawn anew while a file is sent; without this they would flash.
  image.decoding = 'sync'
  image.src = address
  image.alt = ''
  return image
}

function mark({ state, part }: SectionFile): HTMLElement {
  const sign = state === 'failed' ? '!' : part === 0 ? '↑' : ''
  const badge = make('span', 'mark', sign)
  badge.style.setProperty('--part', `${part}`)
  return badge
}

function make<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, look: string, text = '') {
  const made = document.createElement(tag)
  made.className = look
  made.textContent = text
  return made
}
