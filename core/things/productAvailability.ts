export const PRODUCT_AVAILABILITIES = [
  'in_stock',
  'limited',
  'pre_order',
  'back_order',
  'out_of_stock',
  'discontinued',
] as const

type ProductAvailability = (typeof PRODUCT_AVAILABILITIES)[number]

const AVAILABILITY_BY_WORD = new Map<string, ProductAvailability>([
  ['instock', 'in_stock'],
  ['instoreonly', 'in_stock'],
  ['onlineonly', 'in_stock'],
  ['limitedavailability', 'limited'],
  ['preorder', 'pre_order'],
  ['presale', 'pre_order'],
  ['backorder', 'back_order'],
  ['madetoorder', 'back_order'],
  ['availablefororder', 'back_order'],
  ['pending', 'back_order'],
  ['outofstock', 'out_of_stock'],
  ['soldout', 'out_of_stock'],
  ['discontinued', 'discontinued'],
])

/** Parses the availability on a shop's page, which is often a Schema.org URL. */
export function productAvailabilityFrom(value: unknown): ProductAvailability | null {
  if (typeof value !== 'string') return null
  const word = value
    .trim()
    .replace(/^https?:\/\/(?:www\.)?schema\.org\//i, '')
    .toLowerCase()
    .replace(/[\s_-]/g, '')
  return AVAILABILITY_BY_WORD.get(word) ?? null
}
