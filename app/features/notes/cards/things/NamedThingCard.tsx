import { useOnline } from '@fendles/app/base/platform/useOnline'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import { CoverGrid } from './CoverGrid'
import { ThingRow } from './ThingRow'
import { ThingSheet } from './ThingSheet'
import { hasCover, type ThingView } from './thingView'
import { type ThingCardProps, useThingCard } from './useThingCard'

type Props = ThingCardProps & {
  /** Replaces the picture in front of a row. */
  leadOf?(view: ThingView): ReactNode
}

/** The things of one kind that a note names, such as books. */
export function NamedThingCard({ leadOf, ...props }: Props) {
  const { views, onAction, sheet } = useThingCard(props)
  const { shown, seeAll } = useCappedRows(views)
  const { secondary } = useTheme().color
  const isOnline = useOnline()
  const isHeldUp =
    !isOnline && views.some(({ state, waitsForAi }) => state === 'looking' && !waitsForAi)
  return (
    <>
      {hasCover(props.kind) ? (
        <CoverGrid views={shown} onAction={onAction} />
      ) : (
        shown.map((view, index) => (
          <ThingRow
            key={view.thing.key}
            view={view}
            lead={leadOf?.(view)}
            onAction={onAction}
            last={index === shown.length - 1}
          />
        ))
      )}
      {isHeldUp && (
        <AppText type="footnote" color={secondary} style={styles.offline}>
          You’re offline. Links will be found when you’re back.
        </AppText>
      )}
      {seeAll && <SeeAllRow {...seeAll} />}
      <ThingSheet {...sheet} />
    </>
  )
}

const styles = StyleSheet.create({
  offline: { paddingHorizontal: layout.cardPadding, paddingVertical: space.s3 },
})
