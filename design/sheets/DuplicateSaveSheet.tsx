// Nothing uses this yet.

import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { AppText } from '../type/AppText'
import { SectionLabel } from '../type/SectionLabel'
import { families, textStyles } from '../type/typography'
import {
  assertDuplicateSources,
  DUPLICATE_SAVE_COPY,
  type DuplicateSource,
  duplicateSaveHeadline,
} from './duplicateSave'
import { SheetShell } from './SheetShell'

type Props = {
  thingName: string
  thingMeta: string
  thingImage: ReactNode
  sources: DuplicateSource[]
  onAccept(): void
  onDecline(): void
  declineLabel?: string
  testID?: string
}

/** Explains that a saved thing was already in the library, and lists its sources. */
export function DuplicateSaveSheet(props: Props) {
  const { thingName, thingMeta, thingImage, sources, onAccept, onDecline } = props
  const { declineLabel = DUPLICATE_SAVE_COPY.declinePlaces } = props
  const { testID = 'duplicate-save-sheet' } = props
  assertDuplicateSources(sources)
  const { color } = useTheme()
  return (
    <SheetShell
      variant="question"
      title={duplicateSaveHeadline(thingName)}
      buttons={[
        { label: DUPLICATE_SAVE_COPY.accept, onPress: onAccept, testID: `${testID}-accept` },
        {
          label: declineLabel,
          variant: 'secondary',
          onPress: onDecline,
          testID: `${testID}-decline`,
        },
      ]}
      testID={testID}
    >
      <View testID={`${testID}-object`} style={styles.preview}>
        <View style={[styles.thumb, { backgroundColor: color.stone }]}>{thingImage}</View>
        <View style={styles.previewText}>
          <AppText numberOfLines={2} style={[textStyles.denseRowTitle, { color: color.ink }]}>
            {thingName}
          </AppText>
          <AppText numberOfLines={2} style={[styles.meta, { color: color.tertiary }]}>
            {thingMeta}
          </AppText>
        </View>
      </View>
      <SectionLabel label={DUPLICATE_SAVE_COPY.sourcesLabel} color={color.tertiary} />
      {sources.map((source) => (
        <SourceRow key={source.id} source={source} testID={`${testID}-source-${source.id}`} />
      ))}
    </SheetShell>
  )
}

function SourceRow({ source, testID }: { source: DuplicateSource; testID: string }) {
  const { ink, secondary, stone, hairlineOnCard } = useTheme().color
  return (
    <View testID={testID} style={[styles.source, source.isNew && { backgroundColor: stone }]}>
      <AppText
        numberOfLines={2}
        style={[textStyles.denseRowTitle, styles.sourceLabel, { color: ink }]}
      >
        {source.label}
      </AppText>
      {source.isNew && (
        <AppText style={[styles.newTag, { color: secondary }]}>
          {DUPLICATE_SAVE_COPY.newSourceTag}
        </AppText>
      )}
      <RowSeparator color={hairlineOnCard} />
    </View>
  )
}

const styles = StyleSheet.create({
  preview: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: grid.margin,
    paddingVertical: space.s3,
  },
  thumb: { width: 40, height: 40, borderRadius: 4, overflow: 'hidden' },
  previewText: { flex: 1 },
  meta: { fontFamily: families.sans, fontSize: 11, lineHeight: 16 },
  source: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: grid.margin,
    paddingVertical: space.s2,
  },
  sourceLabel: { flex: 1 },
  newTag: textStyles.capitalEyebrow,
})
