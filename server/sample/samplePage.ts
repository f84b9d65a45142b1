import { recordOf } from '@fendles/core/values/recordOf'
import { noraLibrary } from './library/nora'
import { thingsOf } from './sampleEntries'
import type { SampleThing } from './sampleTypes'

/** What the library has from the sample's own site, by the address there. Some pages are files. */
const things = new Map(
  thingsOf(noraLibrary).flatMap((thing) => {
    const { productUrl, audioUrl, url } = recordOf(thing.attributes)
    const address = String(productUrl ?? audioUrl ?? url ?? '')
    const isWrittenOut = address.endsWith('.html')
    return address && !isWrittenOut ? [[address.replace('{site}', ''), thing] as const] : []
  }),
)

/** "/little-laboratory/microscope": the page of a shop or of a site, as plain as can be. */
export function samplePage(path: string): string | null {
  const thing = things.get(path)
  if (!thing) return null
  const { name, picture, icon, says } = thing
  const { siteName = name, description, merchant, showName } = recordOf(thing.attributes)
  const site = merchant ?? showName ?? siteName
  const about = String(description ?? says ?? '')
  const image = picture && `/sample-site/pictures/${picture}.webp`
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${name}</title>
    <meta property="og:site_name" content="${site}">
    <meta property="og:type" content="website">
    <meta property="og:title" content="${name}">
    <meta property="og:description" content="${about}">
    ${image ? `<meta property="og:image" content="${image}">` : ''}
    ${icon ? `<link rel="icon" href="/sample-site/pictures/${icon}.webp">` : ''}
    <script type="application/ld+json">${JSON.stringify(dataOf(thing))}</script>
    <link rel="stylesheet" href="/sample-site/page.css">
  </head>
  <body>
    <article>
      <p><small>${site}</small></p>
      <h1>${name}</h1>
      ${image ? `<img src="${image}" alt="">` : ''}
      <p>${about}</p>
    </article>
  </body>
</html>`
}

/** The same for programs, as pages have it. */
function dataOf(thing: SampleThing): object {
  const { name } = thing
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
      if (subtype === 'show') return { '@type': 'PodcastSeries', name }
      return {
        ...{ '@type': 'PodcastEpisode', name, partOfSeries: showName, episodeNumber },
        ...{ duration: `PT${durationMinutes}M`, datePublished: publishedAt },
      }
    }
    case 'other':
      return { '@type': 'Course', name }
    default:
      return { '@type': 'WebSite', name }
  }
}
