import type { DataObject } from './structuredData'

/** Long author lists end with people whom nobody would search for. */
const MAX_AUTHORS = 50

/** Converts a page's meta tags about a product, book, place or paper to schema.org objects. */
export function dataInHead(document: Document, metas: ReadonlyMap<string, string>): DataObject[] {
  const meta = (...names: string[]) => names.map((name) => metas.get(name)).find(Boolean)
  const type = meta('og:type') ?? ''
  const name = meta('og:title')
  const price = meta('product:price:amount', 'og:price:amount')
  const objects: DataObject[] = []
  // Without a price, a "product.item" can also be an episode of a podcast.
  if (price || /^(?:og:)?product(?!\.item)/.test(type)) {
    objects.push({
      '@type': 'Product',
      name,
      brand: meta('product:brand', 'og:brand'),
      offers: price && {
        price,
        priceCurrency: meta('product:price:currency', 'og:price:currency'),
        availability: meta('product:availability', 'og:availability'),
      },
    })
  }
  if (/^books?(?:\.book)?$/.test(type)) {
    objects.push({
      '@type': 'Book',
      name,
      author: meta('book:author', 'books:author', 'author'),
      isbn: meta('book:isbn', 'books:isbn'),
      datePublished: meta('book:release_date'),
    })
  }
  if (/^(?:place|business\.business|restaurant\.restaurant)$/.test(type)) {
    objects.push({
      '@type': type.startsWith('restaurant') ? 'Restaurant' : 'Place',
      name,
      latitude: meta('place:location:latitude', 'og:latitude'),
      longitude: meta('place:location:longitude', 'og:longitude'),
      telephone: meta('business:contact_data:phone_number'),
      address: {
        streetAddress: meta('business:contact_data:street_address', 'og:street-address'),
        postalCode: meta('business:contact_data:postal_code', 'og:postal-code'),
        addressLocality: meta('business:contact_data:locality', 'og:locality'),
        addressCountry: meta('business:contact_data:country_name', 'og:country-name'),
      },
    })
  }
  if (meta('citation_title')) {
    const authors = [...document.querySelectorAll('meta[name="citation_author"]')]
    objects.push({
      '@type': 'ScholarlyArticle',
      name: meta('citation_title'),
      author: authors.slice(0, MAX_AUTHORS).map((author) => author.getAttribute('content')),
      isPartOf: meta('citation_journal_title', 'citation_conference_title'),
      datePublished: meta('citation_publication_date', 'citation_date')?.replaceAll('/', '-'),
      abstract: meta('citation_abstract'),
      pageStart: meta('citation_firstpage'),
      pageEnd: meta('citation_lastpage'),
    })
  }
  return objects
}
