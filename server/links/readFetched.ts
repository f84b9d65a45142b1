import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { cutText } from '@fendles/core/values/cutText'
import { withoutEscapes } from '@fendles/core/values/withoutEscapes'
import { recipesInLines } from '../recipes/reading/recipesInLines'
import { linesOfText } from '../recipes/reading/textLines'
import { decodePage } from './decodePage'
import type { Fetched } from './fetchPublic'
import {
  type LinkReading,
  MAX_NAME_LENGTH,
  MAX_TEXT_LENGTH,
  PAGE_TYPE,
  PICTURE_TYPE,
  type ReadPage,
  TEXT_TYPE,
} from './linkReading'
import { limitBlocks } from './pageBlocks'
import { readPage } from './readPage'

/** Parses what a link led to. It may be malicious, so this runs in a separate process. */
export function readFetched(fetched: Fetched): LinkReading {
  try {
    return PAGE_TYPE.test(fetched.type) ? readPage(fetched) : readFile(fetched)
  } catch {
    // Some pages can't be parsed, for example because of endlessly nested tags.
    return { ok: false, failure: 'unreadable', kind: 'website', reason: 'no_signal' }
  }
}

function readFile({ url, type, bytes }: Fetched): LinkReading {
  const page = fileWithoutText(url)
  if (TEXT_TYPE.test(type)) {
    const text = decodePage(bytes, type)
    const paragraphs = text
      .split(/\n\s*\n/)
      .map(collapseWhitespace)
      .filter(Boolean)
    const blocks = paragraphs.map((text) => ({ type: 'paragraph' as const, text }))
    const recipes = recipesInLines(linesOfText(cutText(text, MAX_TEXT_LENGTH))).map(
      ({ recipe }) => recipe,
    )
    return { ok: true, page: { ...page, kind: 'website', recipes, ...limitBlocks(blocks) } }
  }
  if (PICTURE_TYPE.test(type)) {
    const picture = { url, width: null, height: null }
    return { ok: true, page: { ...page, kind: 'image_post', picture } }
  }
  if (/^video\//i.test(type)) {
    return { ok: true, page: { ...page, kind: 'video', video: { url, durationSec: null } } }
  }
  if (/^audio\//i.test(type)) return { ok: true, page: { ...page, kind: 'audio' } }
  return { ok: false, failure: 'unsupported', kind: 'file', reason: 'no_signal' }
}

function fileWithoutText(url: string): Omit<ReadPage, 'kind'> {
  return {
    url,
    title: fileName(url),
    siteName: null,
    author: null,
    publishedAt: null,
    language: null,
    description: null,
    blocks: [],
    text: '',
    isCut: false,
    picture: null,
    icon: null,
    video: null,
    data: [],
    recipes: [],
    isRecipe: false,
  }
}

function fileName(url: string): string | null {
  const name = new URL(url).pathname.split('/').at(-1) ?? ''
  return cutText(withoutEscapes(name), MAX_NAME_LENGTH) || null
}
