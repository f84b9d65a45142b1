import { LONG_PRESS_PREFIX, type SectionFile } from '@fendles/core/editor-messages/pageSections'
import { pressAndHold } from './pressAndHold'
import { element, sectionButton } from './sectionElements'

/** The row of files below a note's text, for those that the text doesn't contain. */
export function fileTiles(
  files: readonly SectionFile[],
  onPress: (key: string) => void,
): HTMLElement {
  const row = element('div', 'files')
  row.role = 'group'
  row.ariaLabel = 'Files'
  row.append(...files.map((file) => fileTile(file, onPress)))
  return row
}

function fileTile(file: SectionFile, onPress: (key: string) => void): HTMLElement {
  const tile = sectionButton(file.id, `file ${file.state}`)
  tile.ariaLabel = file.label
  pressAndHold(tile, {
    press: () => onPress(file.id),
    hold: () => onPress(LONG_PRESS_PREFIX + file.id),
  })
  const face = element('span', 'face')
  face.append(file.picture ? picture(file.picture) : element('span', 'type', file.type))
  if (file.length !== null) face.append(element('span', 'length', `▶ ${file.length}`.trim()))
  if (file.state !== 'sent') face.append(uploadMark(file))
  if (file.more !== null) face.append(element('span', 'more', `+${file.more}`))
  tile.append(face)
  if (file.name !== null) tile.append(element('span', 'name', file.name))
  return tile
}

function picture(address: string): HTMLImageElement {
  const image = element('img', '')
  // Tiles are redrawn during an upload and would flicker without this.
  image.decoding = 'sync'
  image.src = address
  image.alt = ''
  return image
}

export function uploadMark({ state, part }: Pick<SectionFile, 'state' | 'part'>): HTMLElement {
  const symbol = state === 'failed' ? '!' : part === 0 ? '↑' : ''
  const badge = element('span', 'upload-mark', symbol)
  badge.style.setProperty('--part', `${part}`)
  return badge
}
