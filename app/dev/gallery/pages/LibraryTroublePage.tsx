import { LibraryTroubleView } from '@fendles/app/base/library/LibraryTroubleView'
import {
  DELETED_BUT_SIGNED_IN,
  fileTrouble,
  NOT_REMOVED,
  otherAccountTrouble,
  SIGN_IN_TROUBLE,
  SIGN_OUT_FAILED,
  storageTrouble,
} from '@fendles/app/base/library/libraryTrouble'
import { WorkingView } from '@fendles/app/base/library/WorkingView'
import { NOTHING_UNSENT, type UnsentCounts } from '@fendles/client/library/unsentWork'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

const otherAccountWith = (counts: Partial<UnsentCounts>) =>
  otherAccountTrouble({ unsent: { ...NOTHING_UNSENT, ...counts }, approval: new Set() })

const TROUBLES = {
  'No network at the first sign-in': SIGN_IN_TROUBLE.unreachable,
  'A sign-in that has ended': SIGN_IN_TROUBLE.refused,
  'Open in another window': storageTrouble({ kind: 'held_by_other_tab', detail: '' }),
  'A damaged file': fileTrouble('file is not a database'),
  'A full disk': fileTrouble('database or disk is full'),
  'An unknown error': fileTrouble('undefined is not a function'),
  'Changes of another account': otherAccountWith({ total: 3, sendable: 3 }),
  'An unfinished note of another account': otherAccountWith({ total: 1, unfinishedNotes: 1 }),
  'An unfinished sign-out': SIGN_OUT_FAILED,
  'A deleted account': NOT_REMOVED,
  'A deleted account, still signed in': DELETED_BUT_SIGNED_IN,
}

export function LibraryTroublePage({ report }: GalleryPageProps) {
  return (
    <>
      <Section title="While it opens">
        <View style={styles.working}>
          <WorkingView phrase="Opening your library" />
        </View>
      </Section>
      {Object.entries(TROUBLES).map(([title, trouble]) => (
        <Section key={title} title={title} fullWidth>
          <LibraryTroubleView trouble={trouble} onTake={report} />
        </Section>
      ))}
    </>
  )
}

const styles = StyleSheet.create({ working: { height: 80 } })
