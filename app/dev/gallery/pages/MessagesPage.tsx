import { showMessage } from '@fendles/app/base/frame/appMessage'
import { UpdateBanner } from '@fendles/app/features/updates/UpdateBanner'
import { ListGroup, Row } from '@fendles/design'
import { GlassCard } from '@fendles/design/cards/GlassCard'
import { Chip } from '@fendles/design/chips/Chip'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { type Receipt, ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { Toast } from '@fendles/design/messages/Toast'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StreamingText } from '@fendles/design/type/StreamingText'
import { textStyle } from '@fendles/design/type/typeScale'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

const STORY =
  'You saved three places near the station. Two of them are open on Sunday, and one has the plum tart that Ana wrote about.'

const RECEIPTS: Receipt[] = [
  { id: 'a', title: 'Filed “Plum tart” to Cooking' },
  { id: 'b', title: 'Filed 2 notes to Travel' },
  { id: 'c', title: 'Merged two places' },
]

export function MessagesPage({ report }: GalleryPageProps) {
  const { color } = useTheme()
  const [storyKey, setStoryKey] = useState(0)
  const say = (what: string) => () => report(what)
  const slowly = () => new Promise((done) => setTimeout(done, 3000))
  return (
    <>
      <AppMessages />
      <Section title="Message line">
        <ListGroup>
          <MessageLine kind="receipt" text="Saved to Recipes" separator />
          <MessageLine
            kind="receipt"
            text="Filed onto Summer"
            secondLine="Undo moves it back to the inbox"
            action={{ label: 'Undo', onPress: slowly }}
            onOpen={say('message: open')}
            onDismiss={say('message: dismiss')}
            separator
          />
          <MessageLine
            kind="receipt"
            text="4 changes"
            action={{ label: 'Undo', onPress: slowly }}
            door={{ label: 'What changed', chevron: true, onPress: say('message: door') }}
            separator
          />
          <MessageLine kind="receipt" text="Moved" inertTrailing="Undone" separator />
          <MessageLine
            kind="failure"
            text="The note couldn’t be sent"
            action={{ label: 'Try again', onPress: slowly }}
          />
        </ListGroup>
        <View style={styles.fullWidth}>
          <MessageLine
            kind="failure"
            text="Fendles can’t reach the server. Everything you write is kept on this phone."
            announce
          />
        </View>
      </Section>
      <Section title="Receipts on glass">
        <Receipts report={report} receipts={RECEIPTS.slice(0, 1)} />
        <Receipts report={report} receipts={RECEIPTS} />
      </Section>
      <Section title="Toast">
        <Toast text="Moved to Recipes" action={{ label: 'Undo', onPress: say('toast: undo') }} />
        <Toast text="Your library is up to date on every device you have signed in on." />
      </Section>
      <Section title="Updates">
        {(['ready', 'after_save', 'restarting'] as const).map((news) => (
          <UpdateBanner
            key={news}
            text="New version ready"
            news={news}
            onRestart={say('update: restart')}
            onDismiss={say('update: not now')}
          />
        ))}
      </Section>
      <Section title="Chips">
        <ChipLane>
          {['Weekend in Porto', 'What can I cook?', 'Films with Ana', 'Next week'].map((label) => (
            <Chip
              key={label}
              label={label}
              onPress={() => {
                report(`chip: ${label}`)
                setStoryKey(storyKey + 1)
              }}
            />
          ))}
        </ChipLane>
      </Section>
      <Section title="Streaming text">
        <StreamingText
          key={storyKey}
          text={STORY}
          style={[textStyle('body'), { color: color.ink }]}
        />
      </Section>
    </>
  )
}

function AppMessages() {
  const [undone, setUndone] = useState(0)
  const undo = async () => {
    await new Promise((done) => setTimeout(done, 800))
    setUndone((times) => times + 1)
  }
  const offer = { label: 'Undo', onPress: undo }
  return (
    <Section title="App message">
      <ListGroup>
        <Row
          title="Receipt"
          onPress={() => showMessage({ kind: 'receipt', text: 'Saved to Recipes' })}
        />
        <Row
          title="Failure"
          onPress={() =>
            showMessage({
              kind: 'failure',
              text: 'Couldn’t save that note',
              action: { label: 'Try again', onPress: () => {} },
            })
          }
        />
        <Row
          title="Receipt with Undo"
          trailing={`${undone} undone`}
          onPress={() => showMessage({ kind: 'receipt', text: 'Moved 3 tasks', action: offer })}
        />
        <Row
          title="Failure at the foot"
          last
          onPress={() =>
            showMessage({
              kind: 'failure',
              text: 'Fendles can’t use the microphone. Allow it in the phone’s settings.',
              action: { label: 'Open Settings', onPress: () => {} },
              side: 'foot',
            })
          }
        />
      </ListGroup>
    </Section>
  )
}

function Receipts({ report, receipts }: GalleryPageProps & { receipts: Receipt[] }) {
  return (
    <GlassCard>
      <ReceiptRow
        receipts={receipts}
        onUndo={({ id }) => report(`undo ${id}`)}
        onShowChanges={() => report('what changed')}
        onOpen={({ id }) => report(`open ${id}`)}
        onDismiss={(dismissed) => report(`dismiss ${dismissed.map(({ id }) => id).join(', ')}`)}
      />
    </GlassCard>
  )
}

const styles = StyleSheet.create({ fullWidth: { marginHorizontal: -layout.gutter } })
