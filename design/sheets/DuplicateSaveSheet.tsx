import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { RowSeparator } from '../rows/RowSeparator'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { SectionLabel } from '../type/SectionLabel'
import { families, textStyles } from '../type/typography'
import { ConsequenceSheetShell } from './ConsequenceSheetShell'
import {
  assertDuplicateSources,
  DUPLICATE_SAVE_COPY,
  type DuplicateSource,
  duplicateSaveContentHeight,
  duplicateSaveHeadline,
  SAVED_OBJECT_PREVIEW,
  SOURCE_ROW_HEIGHT,
} from './duplicateSave'
import { sheetPaint } from './sheetPaint'

type Props = {
  objectName: string
  /** One line of facts under the name. */
  objectMeta: string
  objectImage: ReactNode
  sources: DuplicateSource[]
  onAccept(): void
  onDecline(): void
  declineLabel?: string
  headlineLines?: number
  testID?: string
}

/** Says that a saved thing was in the library already, and what it now comes from. */
export function DuplicateSaveSheet(props: Props) {
  const { objectName, objectMeta, objectImage, sources, onAccept, onDecline } = props
  const { declineLabel = DUPLICATE_SAVE_COPY.declinePlaces, headlineLines = 2 } = props
  const { testID = 'duplicate-save-sheet' } = props
  assertDuplicateSources(sources)
  const paint = sheetPaint(useV2Theme())
  return (
    <ConsequenceSheetShell
      headline={duplicateSaveHeadline(objectName)}
      headlineLines={headlineLines}
      contentHeight={duplicateSaveContentHeight(sources.length)}
      pills={[
        {
          label: DUPLICATE_SAVE_COPY.accept,
          variant: 'primary',
          onPress: onAccept,
          testID: `${testID}-accept`,
        },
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
        <View style={[styles.thumb, { backgroundColor: paint.stone }]}>{objectImage}</View>
        <View style={styles.previewText}>
          <AppText numberOfLines={1} style={[textStyles.denseRowTitle, { color: paint.ink }]}>
            {objectName}
          </AppText>
          <AppText numberOfLines={1} style={[styles.meta, { color: paint.muted }]}>
            {objectMeta}
          </AppText>
        </View>
      </View>
      <SectionLabel label={DUPLICATE_SAVE_COPY.sourcesLabel} color={paint.muted} />
      {sources.map((source) => (
        <SourceRow key={source.id} source={source} testID={`${testID}-source-${source.id}`} />
      ))}
    </ConsequenceSheetShell>
  )
}

function SourceRow({ source, testID }: { source: DuplicateSource; testID: string }) {
  const { ink, secondary, stone, hairline } = sheetPaint(useV2Theme())
  return (
    <View testID={testID} style={[styles.source, source.isNew && { backgroundColor: stone }]}>
      <AppText
        numberOfLines={1}
        style={[textStyles.denseRowTitle, styles.sourceLabel, { color: ink }]}
      >
        {source.label}
      </AppText>
      {source.isNew && (
        <AppText style={[styles.newTag, { color: secondary }]}>
          {DUPLICATE_SAVE_COPY.newSourceTag}
        </AppText>
      )}
      <RowSeparator color={hairline} />
    </View>
  )
}

const { height, thumbSize, thumbRadius, thumbX, textX, metaLineHeight } = SAVED_OBJECT_PREVIEW

const styles = StyleSheet.create({
  preview: { height, flexDirection: 'row', alignItems: 'center', paddingHorizontal: thumbX },
  thumb: { width: thumbSize, height: thumbSize, borderRadius: thumbRadius, overflow: 'hidden' },
  previewText: { flex: 1, marginLeft: textX - thumbX - thumbSize },
  meta: { fontFamily: families.sans, fontSize: 11, lineHeight: metaLineHeight },
  source: {
    height: SOURCE_ROW_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: grid.margin,
  },
  sourceLabel: { flex: 1 },
  newTag: { ...textStyles.countEyebrow, textTransform: 'uppercase' },
})
