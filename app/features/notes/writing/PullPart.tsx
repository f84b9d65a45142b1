import { useOnline } from '@fendles/app/base/platform/useOnline'
import { AskField } from '@fendles/app/parts/writing/AskField'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { Row } from '@fendles/design'
import { Chip } from '@fendles/design/chips/Chip'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { pullChips, type SourceNoun } from './sourceNoun'
import { useSourceExtraction } from './useSourceExtraction'

type Props = {
  noteId: NoteId
  noun: SourceNoun
  /** Identifies the text that the sheet currently offers to add. */
  offerId: string | null
  onOpenSettings(): void
}

/** Lets the person describe a part of the note's source, which the server then extracts. */
export function PullPart({ noteId, noun, offerId, onOpenSettings }: Props) {
  const isOffline = !useOnline()
  const [isOpen, setOpen] = useState(false)
  const [request, setRequest] = useState('')
  const { isBusy, outcome, pull } = useSourceExtraction(noteId, offerId)
  const ask = async (words: string) => {
    setRequest(words)
    if (await pull(words)) {
      setRequest('')
      setOpen(false)
    }
  }
  return (
    <View testID="pull">
      <Row
        title={`Pull something else from the ${noun}`}
        fact="Say what to keep, like just the speakers"
        chevron={!isOpen}
        onPress={() => setOpen(!isOpen)}
        last
      />
      {isOpen && (
        <>
          <AskField
            placeholder="What should I keep?"
            value={request}
            onChange={setRequest}
            onSend={(words) => void ask(words)}
            busy={isBusy}
            disabled={isOffline}
          />
          {!isBusy && !isOffline && (
            <View style={styles.chips}>
              {pullChips(noun).map((words) => (
                <Chip key={words} label={words} onPress={() => ask(words)} />
              ))}
            </View>
          )}
        </>
      )}
      {outcome && (
        <MessageLine
          kind={outcome.kind}
          text={outcome.text}
          action={
            outcome.isAiOff ? { label: ACTION.openSettings, onPress: onOpenSettings } : undefined
          }
          announce
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  chips: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingTop: space.s3,
  },
})
