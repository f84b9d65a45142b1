import { type EditorView, WidgetType } from '@codemirror/view'
import type { FileInText } from '@fendles/core/editor-messages/phoneMessages'
import { fileLink } from '@fendles/core/files/fileLinks'
import { uploadMark } from './fileTiles'
import { element } from './sectionElements'

/** What a note's words say of a file. */
export type StandingFile = { id: string; caption: string; isPicture: boolean }

/** How it looks for now. */
type Look = {
  /** Undefined for one that isn't here: deleted, or still on its way from another device. */
  file: FileInText | undefined
  /** Undefined until the app has sent it; null when there is nothing to draw. */
  picture: string | null | undefined
  /** Browsers draw their own selection over words alone. */
  isSelected: boolean
}

/** In CSS pixels: a picture that is taller takes less than the whole width. */
const MAX_HEIGHT = 560
const MIN_WIDTH = 160
/** Of the page, left and right of the words. */
const GUTTERS = 40
/** Over and under a picture on its line. */
const AROUND = 16
/** Until it is there, for a picture that nobody has measured. */
const USUAL_SHAPE = 4 / 3

/** A file among a note's words: a picture as itself, any other as a chip with its name. */
export class FileWidget extends WidgetType {
  constructor(
    readonly standing: StandingFile,
    readonly look: Look,
  ) {
    super()
  }

  override eq({ standing, look }: FileWidget): boolean {
    const { file, picture, isSelected } = this.look
    const isSameStanding = keyOf(standing) === keyOf(this.standing)
    const isSameLook = picture === look.picture && isSelected === look.isSelected
    return isSameStanding && isSameLook && isSameFile(file, look.file)
  }

  override get estimatedHeight(): number {
    const { file } = this.look
    if (!this.standing.isPicture || !file) return -1
    const shape = shapeOf(file)
    const room = window.innerWidth - GUTTERS
    return Math.min(room, widthOf(file, shape)) / shape + AROUND
  }

  override toDOM(view: EditorView): HTMLElement {
    const dom = element('span', '')
    this.updateDOM(dom, view)
    return dom
  }

  /** A picture keeps its element while it is sent, or it would flash. */
  override updateDOM(dom: HTMLElement, view: EditorView): boolean {
    const { file, isSelected } = this.look
    const { id, caption, isPicture } = this.standing
    const state = file?.state ?? 'missing'
    dom.className = `file-in-words ${isPicture ? 'shown-picture' : 'chip-of-file'} ${state}`
    dom.classList.toggle('selected', isSelected)
    dom.role = file ? 'button' : 'img'
    dom.ariaLabel = [isPicture ? 'Picture' : 'File', caption, SPOKEN[state]]
      .filter(Boolean)
      .join(', ')
    if (file) dom.dataset.href = fileLink(id)
    else delete dom.dataset.href
    const shown = isPicture ? this.#picture(dom, view) : this.#chip()
    const mark = file && file.state !== 'sent' ? [uploadMark(file)] : []
    dom.replaceChildren(...shown, ...mark)
    return true
  }

  /** Presses are told to the app as those of links are. */
  override ignoreEvent(): boolean {
    return false
  }

  #picture(dom: HTMLElement, view: EditorView): HTMLElement[] {
    const { file, picture } = this.look
    const known = dom.querySelector('img')
    if (picture && known?.src === picture) return [known]
    if (file) giveRoom(dom, file, shapeOf(file))
    if (!file || picture === null) {
      const wording = file ? 'This picture can’t be shown' : 'This picture isn’t here yet'
      return [element('span', 'absent', this.standing.caption || wording)]
    }
    if (!picture) return []
    const image = element('img', '')
    image.decoding = 'sync'
    image.alt = ''
    image.addEventListener('load', () => {
      const measured = image.naturalWidth / image.naturalHeight
      // A camera may have measured a picture before it was turned.
      if (Math.abs(measured / shapeOf(file) - 1) < 0.02) return
      giveRoom(dom, { width: image.naturalWidth }, measured)
      view.requestMeasure()
    })
    image.src = picture
    return [image]
  }

  #chip(): HTMLElement[] {
    const type = this.look.file?.type || 'File'
    return [element('b', '', type), element('span', '', this.standing.caption || 'File')]
  }
}

const SPOKEN = {
  sent: '',
  waiting: 'uploading',
  failed: 'not uploaded',
  missing: 'not available',
}

const keyOf = ({ id, caption, isPicture }: StandingFile) => JSON.stringify([id, caption, isPicture])

const isSameFile = (a: FileInText | undefined, b: FileInText | undefined) =>
  a === b || JSON.stringify(a) === JSON.stringify(b)

function giveRoom(dom: HTMLElement, picture: Pick<FileInText, 'width'>, shape: number): void {
  dom.style.setProperty('--shape', `${shape}`)
  dom.style.setProperty('--width', `${widthOf(picture, shape)}px`)
}

function shapeOf({ width, height }: FileInText): number {
  return width && height ? width / height : USUAL_SHAPE
}

/** A small picture isn't blown up, and a tall one leaves room for words. A narrow page takes less. */
function widthOf({ width }: Pick<FileInText, 'width'>, shape: number): number {
  return Math.min(width ?? Number.POSITIVE_INFINITY, Math.max(MIN_WIDTH, MAX_HEIGHT * shape))
}
