import type { Moment } from '@fendles/app/base/dates/useMoment'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { CheckNow } from '@fendles/app/parts/things/CheckNow'
import { type CheckPhase, daysSince, freshnessNote } from '@fendles/app/parts/things/freshness'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { useLookUpAgain } from '@fendles/app/parts/things/useLookUpAgain'
import type { SavedThing } from '@fendles/client/reads/savedThings'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect } from 'react'
import { claimPriceCheck } from './claimPriceCheck'
import { priceCheckMessage } from './priceCheckMessage'
import { isPriceStale, type productModel } from './productModel'

type Model = ReturnType<typeof productModel>
type Price = NonNullable<Model['price']>

type Props = { thing: SavedThing; price: Price; canCheck: boolean; moment: Moment }

/** Shows the price, and checks it again if it is old. */
export function PriceBand({ thing, price, canCheck, moment }: Props) {
  const { secondary } = useTheme().color
  const { phase, lookUp } = useLookUpAgain(thing.thingId)
  const mayAsk = useAiConsent() === 'allowed'
  const isOnline = useOnline()

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `lookUp` is no reason to check again
  useEffect(() => {
    const now = Date.now()
    if (!mayAsk || !isOnline || !isPriceStale(thing, now)) return
    if (claimPriceCheck(thing.thingId, now)) void lookUp({ part: 'price' })
  }, [thing, mayAsk, isOnline])

  async function check(): Promise<void> {
    const outcome = await lookUp({ part: 'price' })
    if (!outcome.ok && outcome.reason === 'ai_off') showAiOffMessage()
    else showMessage(priceCheckMessage(outcome))
  }

  const note = ageNote(price, phase, moment)
  return (
    <DocumentBand testID="product-price">
      <AppText type="title" style={documentStyles.margins}>
        {price.figure}
      </AppText>
      {price.where && (
        <AppText type="caption" color={secondary} style={documentStyles.margins}>
          {price.where}
        </AppText>
      )}
      {(note || canCheck) && (
        <CheckNow
          phase={phase}
          note={note}
          label="Check price"
          spokenLabel="Check the price at the shop now"
          onCheck={canCheck ? check : undefined}
        />
      )}
    </DocumentBand>
  )
}

function ageNote({ readAt }: Price, phase: CheckPhase, moment: Moment): string | null {
  const days = daysSince(readAt, moment.now)
  const lastGoodDay = dayToken(readAt, moment)
  if (days === null || lastGoodDay === null) return null
  return freshnessNote({ phase, days, clause: 'prices change', lastGoodDay })
}
