import type { getDocumentProxy } from 'unpdf'

type Page = Awaited<ReturnType<Awaited<ReturnType<typeof getDocumentProxy>>['getPage']>>

type Annotation = {
  subtype: string
  hidden?: boolean
  password?: boolean
  fieldType?: string
  fieldValue?: string | string[] | null
  options?: { exportValue: string; displayValue: string }[]
  contentsObj?: { str: string }
}

/** Popups repeat the comment that they belong to. The text of a link isn't a comment. */
const NOT_COMMENTS = ['Popup', 'Link']
/** The types of fields that contain words. Buttons and checkboxes have values too, such as "Yes". */
const FIELDS_WITH_WORDS = ['Tx', 'Ch']

/** What people have typed into a page: the answers in a form, and comments. */
export async function typedInPage(page: Page): Promise<string[]> {
  const annotations: Annotation[] = await page.getAnnotations()
  return annotations
    .filter(({ hidden, password }) => !hidden && !password)
    .flatMap((one) => (one.subtype === 'Widget' ? answerIn(one) : commentIn(one)))
    .map((text) => text.replace(/\r\n?/g, '\n').trim())
    .filter(Boolean)
}

function answerIn({ fieldType = '', fieldValue, options = [] }: Annotation): string[] {
  if (!fieldValue || !FIELDS_WITH_WORDS.includes(fieldType)) return []
  return [fieldValue]
    .flat()
    .map((value) => options.find((one) => one.exportValue === value)?.displayValue ?? value)
}

function commentIn({ subtype, contentsObj }: Annotation): string[] {
  return contentsObj && !NOT_COMMENTS.includes(subtype) ? [contentsObj.str] : []
}

/** A part of a form of the XFA type, which PDF.js converts to HTML. */
type XfaPart = {
  name: string
  value?: string
  attributes?: { type?: string; value?: string; textContent?: string; selected?: boolean }
  children?: (XfaPart | null)[]
}

/** The words of a form of the XFA type, including the answers. */
export async function xfaWords(page: Page): Promise<string> {
  return wordsIn((await page.getXfa()) as XfaPart | null).join('\n')
}

function wordsIn(part: XfaPart | null): string[] {
  if (!part) return []
  const { name, value, attributes = {}, children = [] } = part
  if (name === 'input') return attributes.type === 'text' ? [attributes.value ?? ''] : []
  if (name === 'option' && !attributes.selected) return []
  return [value ?? attributes.textContent ?? '', ...children.flatMap(wordsIn)]
    .map((text) => text.trim())
    .filter(Boolean)
}
