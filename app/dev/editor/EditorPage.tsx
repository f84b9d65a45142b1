import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { Segmented } from '@fendles/design/controls/Segmented'
import type { ThemeMode } from '@fendles/design/palettes'
import { ThemeProvider, useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useLocalSearchParams } from 'expo-router'
import { type PropsWithChildren, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { SampleEditor } from './SampleEditor'
import { SAMPLE_NOTES, type SampleName } from './sampleNotes'
import { joinNotes, type SampleNote, sampleNote } from './wire'

const NAMES = Object.keys(SAMPLE_NOTES) as SampleName[]
const WIRE = [{ label: 'Joined' }, { label: 'Apart' }]
const ADA = { name: 'Ada', color: '#C2410C' }
const BEN = { name: 'Ben', color: '#0F766E' }

type Parameters = { note?: SampleName; mode?: ThemeMode; scale?: string; only?: 'one' }

/** Two editors with a document each. The connection that syncs them can be cut. */
export function EditorPage() {
  const { note, mode, scale = '1', only } = useLocalSearchParams<Parameters>()
  const [name, setName] = useState<SampleName>(note ?? 'Trip')
  const props = { name, textScale: Number(scale), isAlone: only === 'one' }
  return (
    <ThemeProvider mode={mode ?? 'light'} groundTarget="plain">
      <Page>
        {only !== 'one' && (
          <View style={styles.control}>
            <Segmented
              label="Note"
              items={NAMES.map((label) => ({ label }))}
              active={NAMES.indexOf(name)}
              onChange={(index) => setName(NAMES[index] ?? 'Trip')}
            />
          </View>
        )}
        <Editors key={name} {...props} />
      </Page>
    </ThemeProvider>
  )
}

function Page({ children }: PropsWithChildren) {
  const insets = useSafeAreaInsets()
  const { ground } = useTheme().color
  return (
    <View style={[styles.page, { paddingTop: insets.top, backgroundColor: ground }]}>
      {children}
    </View>
  )
}

type EditorsProps = { name: SampleName; textScale: number; isAlone: boolean }

function Editors({ name, textScale, isAlone }: EditorsProps) {
  const [notes] = useState(() => {
    const state = initialNoteState({ title: '', body: SAMPLE_NOTES[name] })
    return { ada: sampleNote(state), ben: sampleNote(state) }
  })
  const [isJoined, setJoined] = useState(true)
  const { hairline } = useTheme().color
  useEffect(() => (isJoined ? joinNotes(notes.ada, notes.ben) : undefined), [isJoined, notes])

  useEffect(() => void Object.assign(globalThis, { sampleTexts: () => textsOf(notes) }), [notes])

  const one = (
    <View testID="ada" style={styles.editor}>
      <SampleEditor note={notes.ada} person={ADA} textScale={textScale} />
    </View>
  )
  if (isAlone) return one
  return (
    <>
      {one}
      <View style={styles.control}>
        <Segmented
          label="Connection"
          items={WIRE}
          active={isJoined ? 0 : 1}
          onChange={(index) => setJoined(index === 0)}
        />
      </View>
      <View testID="ben" style={[styles.editor, styles.second, { borderColor: hairline }]}>
        <SampleEditor note={notes.ben} person={BEN} textScale={textScale} />
      </View>
    </>
  )
}

/** Both texts with their Markdown markers, for tests and the browser's console. */
function textsOf({ ada, ben }: Record<'ada' | 'ben', SampleNote>) {
  const text = ({ document }: SampleNote) => document.getText('body').toString()
  return { ada: text(ada), ben: text(ben) }
}

export type SampleTexts = ReturnType<typeof textsOf>

const styles = StyleSheet.create({
  page: { flex: 1, gap: space.s2 },
  control: { alignItems: 'center' },
  editor: { flex: 1 },
  second: { borderTopWidth: StyleSheet.hairlineWidth },
})
