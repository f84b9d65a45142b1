import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { SkeletonBar, SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { RELATED_PICTURE_SIZE } from './RelatedPicture'

const LINE_WIDTHS = [
  ['68%', '44%'],
  ['52%', '36%'],
  ['74%', '48%'],
] as const

const LABEL = 'Looking for notes like this one…'

export function RelatedSkeleton() {
  const breath = useSkeletonBreath()
  useAnnouncement(LABEL)
  return (
    <View accessible aria-label={LABEL}>
      {LINE_WIDTHS.map(([title, reason]) => (
        <View key={title} style={styles.row}>
          <SkeletonShape
            breath={breath}
            width={RELATED_PICTURE_SIZE}
            height={RELATED_PICTURE_SIZE}
            radius={radius.sm}
          />
          <View style={styles.lines}>
            <SkeletonBar breath={breath} width={title} fontSize={15} />
            <SkeletonBar breath={breath} width={reason} fontSize={13} />
          </View>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s3,
  },
  lines: { flex: 1, gap: 6 },
})
