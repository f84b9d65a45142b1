import { collapseWhitespace, foldCase } from '@fendles/core/ids/textFolding'
import { isGenericLinkTitle } from '@fendles/core/links/linkTitles'
import { detectSocialPlatform } from '@fendles/core/links/socialPlatforms'
import { cutText } from '@fendles/core/values/cutText'
import { decodeReferences } from '@fendles/core/values/decodeReferences'
import { writeReadings } from '@fendles/core/values/writeReadings'
import type { SourceAuthor, SourceKind } from '@fendles/core/wire/noteSource'
import { isProbablyReaderable, Readability } from '@mozilla/readability'
import { parseHTML } from 'linkedom'
import { completeStatedRecipes } from '../recipes/reading/completeStatedRecipes'
import { type FoundRecipe, hasLines } from '../recipes/reading/foundRecipe'
import { recipesInData } from '../recipes/reading/recipesInData'
import { recipesInLines } from '../recipes/reading/recipesInLines'
import { linesOfPage, linesOfText } from '../recipes/reading/textLines'
import { dataInHead } from './dataInHead'
import { dataInMarkup } from './dataInMarkup'
import { decodePage } from './decodePage'
import type { Fetched } from './fetchPublic'
import {
  type LinkReading,
  MAX_ADDRESS_LENGTH,
  MAX_CAPTION_LENGTH,
  MAX_NAME_LENGTH,
  type ReadPage,
} from './linkReading'
import { limitBlocks, pageBlocks } from './pageBlocks'
import { removeInvisible } from './removeInvisible'
import { resolveAddress } from './resolveAddress'
import {
  CONTENT,
  type DataObject,
  isOfType,
  limitData,
  positiveNumber,
  secondsIn,
  structuredData,
  textIn,
} from './structuredData'
import { writeFormulas } from './writeFormulas'

/** A page that asks for a login and has less text than this may be just the login page. */
const MIN_TEXT_LENGTH = 400

const LOGIN_PAGE = /^[^?#]*\/(?:log[-_]?in|sign[-_]?in|authwall)(?:[/?#]|$)/i

/** Pages put these into long words, to hyphenate them. Searches wouldn't find the words. */
const SOFT_HYPHENS = /\u00ad|&(?:shy|#173|#xad);/gi

const ARTICLE = /Article$|BlogPosting|Report$/
const VIDEO = /^(?:VideoObject|Movie|TVEpisode|Clip)$/
const AUDIO = /^(?:AudioObject|PodcastEpisode|MusicRecording|MusicAlbum)$/

export function readPage({ url, type, bytes }: Fetched): LinkReading {
  const document = parsePage(decodePage(bytes, type).replace(SOFT_HYPHENS, ''))
  writeFormulas(document)
  writeReadings(document)
  // Extracting the article changes the document, so the metadata is read first.
  const about = aboutPage(document, url)
  // Some pages create their login form only in a browser, so the address counts too.
  const asksForLogin =
    LOGIN_PAGE.test(url) ||
    (document.querySelector('input[type="password"]') !== null && !isIntroduced(document, about))
  const isArticle = about.kind === 'website' && isProbablyReaderable(document)
  const lines = linesOfPage(limitBlocks(pageBlocks(document.body)).blocks)
  const { byline, ...content } = textOf(document)
  if (asksForLogin && content.text.length < MIN_TEXT_LENGTH) {
    return { ok: false, failure: 'login_required', kind: about.kind, reason: 'blocked' }
  }
  if (!about.title && !about.description && !content.text) {
    return { ok: false, failure: 'unreadable', kind: about.kind, reason: 'no_signal' }
  }
  const kind = isArticle ? 'article' : about.kind
  const recipes = completeStatedRecipes(about.recipes, {
    title: about.title,
    lines,
  })
  const author =
    about.author?.name || !byline ? about.author : { handle: null, ...about.author, name: byline }
  return { ok: true, page: { ...about, ...content, author, kind, recipes } }
}

/** Shops often have a hidden login form on every page. Their products still have a name and a description. */
function isIntroduced(document: Document, { title, description, data }: AboutPage): boolean {
  const hasName = title !== null && document.querySelector('meta[property="og:title"]') !== null
  return (hasName && description !== null) || data.some((object) => isOfType(object, CONTENT))
}

/**
 * Repairs mistakes that browsers repair but this parser doesn't: adds a missing `html` element, puts it before error
 * messages of the site's own server, and moves elements that follow the body into the body.
 */
function parsePage(written: string): Document {
  // Some pages begin with "<!DOCTYPE <html>".
  const html = written.replace(/<!doctype[^>]*>/i, '')
  const { document } = parseHTML(/<html[\s>]/i.test(html) ? html : `<html>${html}</html>`)
  document.prepend(document.querySelector('html') ?? '')
  const { body } = document
  while (body.nextSibling) body.append(body.nextSibling)
  return document
}

type PageText = ReturnType<typeof limitBlocks>
type AboutPage = Omit<ReadPage, keyof PageText>

function aboutPage(document: Document, url: string): AboutPage {
  const metas = metasOf(document)
  const meta = (...names: string[]) =>
    names.map((name) => metas.get(name)).find((text) => text !== undefined) ?? null
  const tag = titleTag(document)
  const isInTag = (name: string) => foldCase(tag).includes(foldCase(name))
  const inScripts = structuredData(document)
  const inMarkup = dataInMarkup(document)
  const data = [...inScripts, ...inMarkup]
  const articles = inMarkup.filter((object) => isOfType(object, ARTICLE))
  // Markup can also describe each post on a blog's front page, or a video on a hotel's page.
  const aboutPageInMarkup = inMarkup.filter(
    (object) =>
      (articles.length === 1 && object === articles[0]) ||
      isInTag(textIn(object.headline ?? object.name, 'name') ?? ''),
  )
  const main = [...inScripts, ...aboutPageInMarkup].find((object) =>
    [ARTICLE, VIDEO, AUDIO].some((type) => isOfType(object, type)),
  )
  const film = data.find((object) => isOfType(object, VIDEO))

  const siteName = meta('og:site_name', 'application-name')
  const stated = [main?.headline, main?.name].flatMap((text) => textIn(text, 'name') ?? [])
  // The headline can also be a subtitle.
  const statedInTag = stated.find(isInTag)
  const titles = [meta('og:title', 'twitter:title'), statedInTag, stated[0], tag].map(asName)
  const picture = meta('og:image:secure_url', 'og:image', 'twitter:image', 'twitter:image:src')
  const recipe = data.find((object) => isOfType(object, /^Recipe$/))
  const pictureUrl = absolute(
    picture ?? textIn(main?.image ?? main?.thumbnailUrl ?? recipe?.image, 'url'),
    url,
  )
  const videoUrl = absolute(
    meta('og:video:secure_url', 'og:video:url', 'og:video') ?? textIn(film?.contentUrl, 'url'),
    url,
  )
  const durationSec = secondsIn(
    meta('og:video:duration', 'video:duration', 'duration') ?? textIn(film?.duration, 'name'),
  )
  const kind = kindOf({ url, type: meta('og:type') ?? '', main, hasPicture: pictureUrl !== null })
  const named = titles.filter((name) => name && !isGenericLinkTitle(name, url, { siteName }))
  const title = named.find((name) => name !== asName(siteName)) ?? named[0] ?? null
  const description = meta('og:description', 'description', 'twitter:description')
  return {
    url,
    kind,
    title,
    siteName: asName(siteName),
    author: authorOf(
      textIn(main?.author, 'name') ??
        meta('citation_author', 'author', 'article:author', 'dc.creator'),
      meta,
    ),
    publishedAt: time(meta('article:published_time') ?? textIn(main?.datePublished, 'name')),
    language: asName(document.documentElement?.getAttribute('lang')) || null,
    description,
    picture: pictureUrl
      ? {
          url: pictureUrl,
          width: positiveNumber(meta('og:image:width')),
          height: positiveNumber(meta('og:image:height')),
        }
      : null,
    icon: absolute(iconIn(document), url),
    video: kind === 'video' ? { url: videoUrl, durationSec } : null,
    data: [
      ...limitData(data),
      ...limitData(dataInHead(document, metas).map((object) => withStatedName(object, data))),
    ],
    recipes: recipesAbout(data),
    isRecipe:
      recipe !== undefined || (kind === 'video' && /\brecipe\b/i.test(`${title} ${description}`)),
  }
}

/** Shops often give a product another name in their meta tags, such as "Oak table - The Shop". */
function withStatedName(object: DataObject, data: readonly DataObject[]): DataObject {
  const [same, ...others] = data.filter((one) => isOfType(one, new RegExp(`^${object['@type']}$`)))
  return same && others.length === 0 ? { ...object, name: same.name } : object
}

/** Looks for recipes in the data itself, then in descriptions, where videos have their recipes. */
function recipesAbout(data: readonly DataObject[]): FoundRecipe[] {
  const recipes = recipesInData(data)
  if (recipes.some(hasLines)) return recipes
  const texts = data
    .map(({ description }) => description)
    .filter((text) => typeof text === 'string')
  const inTexts = texts.flatMap((text) =>
    recipesInLines(linesOfText(cutText(text, MAX_CAPTION_LENGTH))),
  )
  return inTexts.length > 0 ? inTexts.map(({ recipe }) => recipe) : recipes
}

const asName = (text: string | null | undefined) =>
  cutText(removeInvisible(text ?? ''), MAX_NAME_LENGTH) || null

function titleTag(document: Document): string {
  // SVG pictures have titles too.
  const title = [...document.querySelectorAll('title')].find((tag) => !tag.closest('svg'))
  return collapseWhitespace(title?.textContent ?? '')
}

/** Devices can show neither SVG nor ICO files. */
function iconIn(document: Document): string | null {
  const links = [...document.querySelectorAll('link[rel][href]')].map((link) => ({
    rel: link.getAttribute('rel') ?? '',
    href: link.getAttribute('href') ?? '',
  }))
  const large = links.find(({ rel }) => /^apple-touch-icon/i.test(rel))
  const plain = links.find(
    ({ rel, href }) => /(?:^|\s)icon$/i.test(rel) && /\.(?:png|webp|gif|jpe?g)(?:\?|$)/i.test(href),
  )
  return (large ?? plain)?.href ?? null
}

function metasOf(document: Document): Map<string, string> {
  const metas = new Map<string, string>()
  for (const element of document.querySelectorAll('meta[content]')) {
    // The author of a review or of a cited paper didn't write the page.
    if (element.hasAttribute('itemprop') && element.closest('[itemprop][itemscope]')) continue
    const names = ['property', 'name', 'itemprop'].map((one) => element.getAttribute(one))
    const key = names.find((one) => one)?.toLowerCase()
    // Some pages escape these texts twice.
    const content = decodeReferences(element.getAttribute('content') ?? '')
    const text = cutText(collapseWhitespace(content), MAX_CAPTION_LENGTH)
    if (key && text && !metas.has(key)) metas.set(key, text)
  }
  return metas
}

type KindSigns = { url: string; type: string; main: DataObject | undefined; hasPicture: boolean }

function kindOf({ url, type, main, hasPicture }: KindSigns): SourceKind {
  // An article can contain a video.
  const isMain = (wanted: RegExp) =>
    type !== 'article' && main !== undefined && isOfType(main, wanted)
  if (/^video/.test(type) || isMain(VIDEO)) return 'video'
  if (/^music/.test(type) || isMain(AUDIO)) return 'audio'
  if (type === 'profile') return 'profile'
  if (detectSocialPlatform(url)) return hasPicture ? 'image_post' : 'thread'
  return type === 'article' || isMain(ARTICLE) ? 'article' : 'website'
}

function authorOf(name: string | null, meta: (name: string) => string | null): SourceAuthor | null {
  const handle = meta('twitter:creator')?.replace(/^@*/, '@') ?? null
  // Some pages give the address of the author's page instead of a name.
  const isName = name !== null && !/^https?:/i.test(name)
  return isName || handle ? { name: isName ? asName(name) : null, handle: asName(handle) } : null
}

function textOf(document: Document): PageText & { byline: string | null } {
  const article = new Readability<Node>(document, { serializer: (node) => node }).parse()
  const blocks = limitBlocks(article?.content ? pageBlocks(article.content) : [])
  return { ...blocks, byline: nameInByline(article?.byline ?? '') }
}

/** Two or more capitalized words. Many bylines only contain a label, such as "Posted on" or "Your name *". */
const FULL_NAME = /^\p{Lu}[\p{L}.,&'’ -]* \p{Lu}[\p{L}.'’-]+$/u

/** Reads "Ida Holm" from "By Ida Holm", which may have the date on the next line. */
function nameInByline(byline: string): string | null {
  const [line] = byline.replace(/^\s*(?:(?:\p{L}+ )?by|par|por|von)\s+/iu, '').split('\n')
  const name = asName(line)
  return name && FULL_NAME.test(name) ? name : null
}

function absolute(address: string | null, base: string): string | null {
  const url = address === null ? null : resolveAddress(address, base)
  return url !== null && url.length <= MAX_ADDRESS_LENGTH ? url : null
}

function time(text: string | null): string | null {
  const date = new Date(text ?? Number.NaN)
  return Number.isNaN(date.getTime()) ? null : date.toISOString()
}
