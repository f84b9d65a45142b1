/*
 * Generates the HTML pages that the sample library links to, from the same data that fills the
 * library. A path is looked up first among the posts and then among Nora's things, which are
 * indexed once when the module loads. Both kinds go through one template, which repeats the title,
 * description and picture as metadata and adds structured data for programs that read the page. An
 * unknown path gives null, and `sampleSite` then turns to its static files.
 */
import { recordOf } from '@fendles/core/values/recordOf'
import { kerbsidePosts, type SamplePost } from './library/kerbside'
import { noraLibrary } from './library/nora'
import { thingsOf } from './sampleEntries'
import type { SamplePageRecipe, SampleThing } from './sampleTypes'

/** The things whose web pages are generated in this file, by the path of the page. */
const things = new Map(
  thingsOf(noraLibrary).flatMap((thing) => {
    const { productUrl, audioUrl, url, sourceUrl } = recordOf(thing.attributes)
    // The first address that exists decides the path: "{site}/little-laboratory/microscope" is
    // stored as "/little-laboratory/microscope". Addresses ending in .html are left to the static
    // files, and things without an address have no page.
    const address = String(productUrl ?? audioUrl ?? url ?? sourceUrl ?? '')
    const isHtmlFile = address.endsWith('.html')
    return address && !isHtmlFile ? [[address.replace('{site}', ''), thing] as const] : []
  }),
)

/** The web page of the thing or article at a path such as "/little-laboratory/microscope". */
export function samplePage(path: string): string | null {
  const post = kerbsidePosts.find(({ address }) => address === path)
  if (post) return pageOfPost(post)
  const thing = things.get(path)
  return thing ? pageOfThing(thing) : null
}

function pageOfPost({ title, says, picture }: SamplePost): string {
  const data = { '@type': 'Article', headline: title }
  return page({ title, site: 'The Kerbside Post', type: 'article', about: says, picture, data })
}

function pageOfThing(thing: SampleThing): string {
  const { name: title, picture, icon, pageText, recipe } = thing
  const { siteName = title, description, merchant, showName } = recordOf(thing.attributes)
  // The shop or show counts as the site before the thing's own `siteName`, and the title is the
  // last resort. A language that is undefined here becomes "en" in `page`.
  return page({
    title,
    site: String(recipe?.site ?? merchant ?? showName ?? siteName),
    about: String(description ?? pageText ?? ''),
    picture,
    icon,
    language: recipe?.language,
    data: dataOf(thing),
    more: recipe && listsOf(recipe),
  })
}

type PageParts = {
  title: string
  site: string
  type?: string
  about: string
  picture?: string
  icon?: string
  language?: string
  data: Record<string, unknown>
  more?: string
}

function page({ title, site, about, picture, icon, data, ...rest }: PageParts): string {
  const { type = 'website', language = 'en', more = '' } = rest
  // Without a picture this is empty, and both the metadata and the visible image are left out.
  const image = picture && `/sample-site/pictures/${picture}.webp`
  return `<!doctype html>
<html lang="${language}">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${title}</title>
    <meta property="og:site_name" content="${site}">
    <meta property="og:type" content="${type}">
    <meta property="og:title" content="${title}">
    <meta property="og:description" content="${about}">
    ${image ? `<meta property="og:image" content="${image}">` : ''}
    ${icon ? `<link rel="icon" href="/sample-site/pictures/${icon}.webp">` : ''}
    <script type="application/ld+json">${JSON.stringify(data)}</script>
    <link rel="stylesheet" href="/sample-site/page.css">
  </head>
  <body>
    <article>
      <p><small>${site}</small></p>
      <h1>${title}</h1>
      ${image ? `<img src="${image}" alt="">` : ''}
      <p>${about}</p>
      ${more}
    </article>
  </body>
</html>`
}

/**
 * For a recipe film, `dataOf` leaves out ingredients and steps, so any that it has appear only in
 * these visible lists.
 */
function listsOf({ recipeIngredient = [], recipeInstructions = [] }: SamplePageRecipe): string {
  const itemsOf = (texts: string[]) => texts.map((text) => `<li>${text}</li>`).join('')
  return `<ul>${itemsOf(recipeIngredient)}</ul><ol>${itemsOf(recipeInstructions)}</ol>`
}

export function dataOf(thing: SampleThing): Record<string, unknown> {
  const { name, recipe } = thing
  if (recipe) {
    // The site, the language and the film flag describe the page, not the dish, so they are kept
    // out of the structured data. The remaining fields are passed on under their own names.
    const { site: _site, language: _language, isFilm, ...says } = recipe
    const film = { '@type': 'VideoObject', description: 'The recipe is in the film.' }
    return isFilm ? { ...film, name } : { '@type': 'Recipe', name, ...says }
  }
  switch (thing.kind) {
    case 'product': {
      const { price, brand, availability = '' } = thing.attributes ?? {}
      const offers = {
        price: thing.newPrice ?? price?.amount,
        priceCurrency: price?.currency,
        availability: availability.replaceAll('_', ''),
      }
      return { '@type': 'Product', name, brand, offers }
    }
    case 'podcast': {
      const { subtype, showName, episodeNumber, durationMinutes, publishedAt } =
        thing.attributes ?? {}
      // A show is answered first, because the fields below belong to an episode. An episode of 45
      // minutes gets the ISO 8601 duration PT45M.
      if (subtype === 'show') return { '@type': 'PodcastSeries', name }
      return {
        '@type': 'PodcastEpisode',
        name,
        partOfSeries: showName,
        episodeNumber,
        duration: `PT${durationMinutes}M`,
        datePublished: publishedAt,
      }
    }
    case 'other':
      return { '@type': 'Course', name }
    default:
      return { '@type': 'WebSite', name }
  }
}
