import { DocumentEyebrow, DocumentTitle } from '@fendles/app/parts/documents/DocumentHead'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import type { EventOnPage } from '@fendles/app/parts/events/eventOnPage'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText } from '@fendles/design'
import { eventDotColour } from '@fendles/design/colour/eventColours'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  event: EventOnPage
  /** For example "attended". */
  state: string | null
  when: string
  spokenWhen: string
  repeats: boolean
  onRename?(): void
}

export function EventHead({ event, state, when, spokenWhen, repeats, onRename }: Props) {
  const { secondary } = useTheme().color
  return (
    <>
      <DocumentEyebrow label="Event" state={state} />
      <DocumentTitle title={event.name} onRename={onRename} />
      <AppText
        type="callout"
        color={secondary}
        aria-label={repeats ? `${spokenWhen}, repeats` : spokenWhen}
        style={[documentStyles.margins, styles.when]}
        testID="event-when-line"
      >
        {factLine([unbroken(when), repeats && 'repeats'])}
      </AppText>
      {event.from && <SourceLine from={event.from} colour={event.colour} />}
    </>
  )
}

/** Keeps "1–4:30pm" on one line. */
const unbroken = (when: string) => when.replace(/–(?=\S)/g, '–\u2060')

type SourceProps = { from: NonNullable<EventOnPage['from']>; colour: string | null }

/** The phone's calendar that the event is or was synced with. */
function SourceLine({ from, colour }: SourceProps) {
  const { mode, color } = useTheme()
  const { calendarName, readOnly, detached, origin } = from
  const dot = eventDotColour(mode, colour) ?? color.tertiary
  const connected = origin === 'provider' ? 'Apple Calendar' : 'also in Apple Calendar'
  const source = detached ? 'no longer in step with Apple Calendar' : connected
  const wording = factLine([source, readOnly && 'can’t be changed'])
  return (
    <View
      accessible
      aria-label={factLine([calendarName, wording]) ?? undefined}
      style={[documentStyles.margins, styles.source]}
      testID="event-source"
    >
      {calendarName !== '' && <View style={[styles.dot, { backgroundColor: dot }]} />}
      <AppText type="footnote" color={color.secondary} style={styles.text}>
        {calendarName !== '' && <AppText color={dot}>{`${calendarName} · `}</AppText>}
        {wording}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  when: { marginTop: space.s2 },
  source: { flexDirection: 'row', alignItems: 'center', gap: space.s2, marginTop: space.s1 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  text: { flexShrink: 1 },
})
