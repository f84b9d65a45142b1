import { useMoment } from '@fendles/app/base/dates/useMoment'
import { useClient } from '@fendles/app/base/library/useClient'
import { DocumentActionRow } from '@fendles/app/parts/documents/DocumentActionRow'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { DocumentFootnote } from '@fendles/app/parts/documents/DocumentFootnote'
import { StateRow } from '@fendles/app/parts/documents/StateRow'
import { LivesInBand } from '@fendles/app/parts/things/LivesInBand'
import { OtherNotesBand } from '@fendles/app/parts/things/OtherNotesBand'
import { PersonalBand } from '@fendles/app/parts/things/PersonalBand'
import { productLink } from '@fendles/app/parts/things/productLink'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { thingBase } from '@fendles/app/parts/things/thingBase'
import { markThing, turnIntoTask } from '@fendles/app/parts/things/thingChanges'
import { useOpenThingUrl } from '@fendles/app/parts/things/useOpenThingUrl'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import type { ThingPageProps } from '../thingPageProps'
import { PriceBand } from './PriceBand'
import { ProductHead } from './ProductHead'
import { productModel } from './productModel'
import { ShopButton } from './ShopButton'

export function ProductPage({ page }: ThingPageProps) {
  const client = useClient()
  const moment = useMoment()
  const openThingUrl = useOpenThingUrl(page.thing)
  const { thing } = page
  const { thingId, name } = thing
  const base = thingBase(page, moment)
  const product = productModel(thing, moment)
  const link = productLink(page)
  const hasNotes = base.origin !== null || base.others.length > 0
  const markOwned = () => void markThing(client, { thingId, state: 'owned' })

  return (
    <ThingDocument page={page}>
      <ProductHead name={name} byline={product.byline} imageUrl={product.imageUrl} />
      {product.price && (
        <PriceBand
          thing={thing}
          price={product.price}
          canCheck={product.canCheckPrice}
          moment={moment}
        />
      )}
      {link && <ShopButton link={link} onPress={() => void openThingUrl(link.url, link.purpose)} />}
      <StateRow
        kind="product"
        title={product.state.title}
        qualifier={product.state.qualifier}
        pill={
          product.state.isOwned
            ? null
            : { label: 'Mark owned', onPress: markOwned, testID: 'product-mark-owned' }
        }
      />
      {product.facts.length > 0 && (
        <DocumentBand>
          {product.facts.map(({ id, title, meta }) => (
            <DenseRow key={id} title={title} meta={meta ?? undefined} />
          ))}
        </DocumentBand>
      )}
      <PersonalBand page={page} base={base} />
      <LivesInBand page={page} />
      <OtherNotesBand page={page} base={base} />
      {product.canBeTask && (
        <DocumentActionRow
          actions={[
            {
              label: 'This is a task',
              onPress: () => turnIntoTask(client, thing),
              testID: 'product-to-task',
            },
          ]}
        />
      )}
      {base.savedLine && !hasNotes && <DocumentFootnote text={base.savedLine} />}
    </ThingDocument>
  )
}
