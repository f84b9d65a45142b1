import { AppText } from '@fendles/design'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { PagePicture } from '../../parts/files/PagePicture'
import { CardPress } from './CardPress'
import { CARD_SHAPE } from './cardShape'
import { KindMark } from './KindMark'
import { MetaOrWork } from './MetaOrWork'
import { metaWithTasks, type NoteCardSample } from './noteCardSample'
import { pigmentPaint } from './pigmentPaint'
import { subjectLine } from './subjectLine'

const SUBJECT_SLOT = 44
const MARK = 17

/** The design “Subject”: a card with a picture or icon of what the note is about. */
export function SubjectCard({ sample }: { sample: NoteCardSample }) {
  const theme = useTheme()
  const { ink, ground } = pigmentPaint(theme, sample.pigment)
  const subject = subjectLine(sample)
  return (
    <CardPress
      sample={sample}
      surface={(isPressed) => [CARD_SHAPE, styles.card, cardSurface(theme, { isPressed })]}
    >
      <View style={[styles.slot, { backgroundColor: ground }]}>
        <PagePicture
          url={sample.imageUrl}
          fallback={<KindMark kind={sample.subject.kind} color={ink} size={MARK} />}
        />
      </View>
      <View style={styles.body}>
        <AppText type="name" numberOfLines={2}>
          {sample.title}
        </AppText>
        {subject && (
          <AppText type="caption" color={ink} numberOfLines={1} style={styles.subject}>
            {subject}
          </AppText>
        )}
        <MetaOrWork sample={sample} meta={metaWithTasks(sample)} />
      </View>
    </CardPress>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'flex-start', gap: space.s3 },
  slot: {
    width: SUBJECT_SLOT,
    height: SUBJECT_SLOT,
    borderRadius: 4,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
  body: { flex: 1, gap: CARD_SHAPE.gap },
  subject: { fontFamily: families.sansSemiBold },
})
