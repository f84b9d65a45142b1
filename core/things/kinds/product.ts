import { z } from 'zod'
import { PRODUCT_AVAILABILITIES } from '../productAvailability'
import { text, texts } from './attributeTypes'
import { defineThingKind } from './defineThingKind'

export const product = defineThingKind({
  wording: { one: 'a product', many: 'Products', label: 'Product' },
  removalTextByState: { considering: 'Not considering', owned: 'Not owned' },
  mark: { label: 'Mark owned', state: 'owned' },
  offered: ['considering'],
  filters: [
    { key: 'saved', label: 'Saved', match: [null, 'considering'] },
    { key: 'purchased', label: 'Purchased', match: ['owned'] },
  ],
  picture: 'imageUrl',
  page: 'productUrl',
  attributes: z.looseObject({
    kind: z.literal('product'),
    price: z.looseObject({ amount: z.number(), currency: z.string() }).optional(),
    merchant: text,
    availability: z.enum(PRODUCT_AVAILABILITIES).optional(),
    productUrl: text,
    imageUrl: text,
    brand: text,
    model: text,
    variants: texts,
    warrantyUntil: text,
    serialNumber: text,
  }),
})
