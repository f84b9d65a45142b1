import { ListGroup, Row } from '@fendles/design'
import { GlassCard } from '@fendles/design/cards/GlassCard'
import { Chip } from '@fendles/design/chips/Chip'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { type Receipt, ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { Toast } from '@fendles/design/messages/Toast'
import { layout } from '@fendles/design/tokens'
import { StreamingText } from '@fendles/design/type/StreamingText'
import { textStyle } from '@fendles/design/type/typeScale'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showMessage } from '../../../frame/appMessage'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

const STORY =
  'You saved three places near the station. Two of them are open on Sunday, and one has the plum tart that Ana wrote about.'

const RECEIPTS: Receipt[] = [
  { id: 'a', title: 'Filed “Plum tart” to Cooking', undoNote: 'Puts it back in your inbox' },
  { id: 'b', title: 'Filed 2 notes to Travel' },
  { id: 'c', title: 'Merged two places' },
]

export function MessagesPage({ theme, report }: GalleryPageProps) {
  const [telling, setTelling] = useState(0)
  const { mode } = theme
  const say = (what: string) => () => report(what)
  const slowly = () => new Promise((done) => setTimeout(done, 3000))
  return (
    <>
      <AppMessages theme={theme} />
      <Section theme={theme} title="Message line">
        <ListGroup theme={theme}>
          <MessageLine mode={mode} kind="receipt" text="Saved to Recipes" separator />
          <MessageLine
            mode={mode}
            kind="receipt"
            text="Filed onto Summer"
            secondLine="Undo moves it back to the inbox"
            action={{ label: 'Undo', onPress: slowly }}
            onOpen={say('message: open')}
            onDismiss={say('message: dismiss')}
            separator
          />
          <MessageLine
            mode={mode}
            kind="receipt"
            text="4 changes made while you were away"
            door={{ label: 'What changed', chevron: true, onPress: say('message: door') }}
            separator
          />
          <MessageLine mode={mode} kind="receipt" text="Moved" inertTrailing="Undone" separator />
          <MessageLine
            mode={mode}
            kind="failure"
            text="The note couldn’t be sent"
            action={{ label: 'Try again', onPress: slowly }}
          />
        </ListGroup>
        <View style={styles.fullWidth}>
          <MessageLine
            mode={mode}
            kind="failure"
            text="Fendles can’t reach the server. Everything you write is kept on this phone."
            transparent
            announce
          />
        </View>
      </Section>
      <Section theme={theme} title="Receipts on glass">
        <Receipts theme={theme} report={report} receipts={RECEIPTS.slice(0, 1)} />
        <Receipts theme={theme} report={report} receipts={RECEIPTS} />
      </Section>
      <Section theme={theme} title="Toast">
        <Toast
          theme={theme}
          text="Moved to Recipes"
          action={{ label: 'Undo', onPress: say('toast: undo') }}
        />
        <Toast
          theme={theme}
          text="Your library is up to date on every device you have signed in on."
        />
      </Section>
      <Section theme={theme} title="Chips">
        <ChipLane theme={theme}>
          {['Weekend in Porto', 'What can I cook?', 'Films with Ana', 'Next week'].map((label) => (
            <Chip
              key={label}
              theme={theme}
              label={label}
              onPress={() => {
                report(`chip: ${label}`)
                setTelling(telling + 1)
              }}
            />
          ))}
        </ChipLane>
      </Section>
      <Section theme={theme} title="Streaming text">
        <StreamingText
          key={telling}
          text={STORY}
          style={[textStyle('body'), { color: theme.color.ink }]}
        />
      </Section>
    </>
  )
}

/** Messages over the whole app, by the rules that decide which one shows. */
function AppMessages({ theme }: Pick<GalleryPageProps, 'theme'>) {
  const [undone, setUndone] = useState(0)
  const undo = async () => {
    await new Promise((done) => setTimeout(done, 800))
    setUndone((times) => times + 1)
  }
  const offer = { label: 'Undo', onPress: undo }
  return (
    <Section theme={theme} title="App message">
      <ListGroup theme={theme}>
        <Row
          theme={theme}
          title="Receipt"
          onPress={() => showMessage({ kind: 'receipt', text: 'Saved to Recipes' })}
        />
        <Row
          theme={theme}
          title="Failure"
          onPress={() => showMessage({ kind: 'failure', text: 'Couldn’t save that note' })}
        />
        <Row
          theme={theme}
          title="Receipt with Undo"
          trailing={`${undone} undone`}
          onPress={() => showMessage({ kind: 'receipt', text: 'Moved 3 tasks', action: offer })}
        />
        <Row
          theme={theme}
          title="Failure at the foot"
          last
          onPress={() =>
            showMessage({
              kind: 'failure',
              text: 'Fendles can’t use the microphone. Allow it in the phone’s settings.',
              action: { label: 'Open Settings', onPress: () => {} },
              place: 'foot',
            })
          }
        />
      </ListGroup>
    </Section>
  )
}

function Receipts({ theme, report, receipts }: GalleryPageProps & { receipts: Receipt[] }) {
  return (
    <GlassCard>
      <ReceiptRow
        receipts={receipts}
        onUndo={({ id }) => report(`undo ${id}`)}
        onWhatChanged={() => report('what changed')}
        onOpen={({ id }) => report(`open ${id}`)}
        onDismiss={(dismissed) => report(`dismiss ${dismissed.map(({ id }) => id).join(', ')}`)}
        transparent
        mode={theme.mode}
      />
    </GlassCard>
  )
}

const styles = StyleSheet.create({ fullWidth: { marginHorizontal: -layout.gutter } })
