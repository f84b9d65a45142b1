import type {
  CalendarPermission,
  ListedCalendar,
  PhoneEvent,
} from '@fendles/client/phone-calendar/phoneCalendarPort'
import type { SimulatedCalendar } from '@fendles/client/phone-calendar/simulatedCalendar'
import { dayKeyInZone, getDeviceTimezone } from '@fendles/core/dates/zones'
import { eventTimesOf } from '@fendles/core/events/eventTimes'
import { at } from '@fendles/core/values/at'
import { AppText, ListGroup, Row } from '@fendles/design'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { type PropsWithChildren, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { spanOfEvent, whenOfSpan } from '../../base/dates/eventSpan'
import type { WhenSpan } from '../../base/dates/whenSpan'
import { chipWording } from '../../base/dates/whenWording'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { clockNow } from '../../base/platform/clock/clock'
import { simulatedCalendar } from '../../base/platform/phone-calendar/simulatedCalendar'
import { EMPTY_EVENT, readEventDraft } from '../../features/capture/quick-add/event/eventDraft'
import { withText } from '../../features/capture/quick-add/withText'
import { Field } from '../../features/sign-in/Field'
import { EventWhenSheet } from '../../parts/events/when/EventWhenSheet'
import { phoneOwner } from './phoneOwner'
import { ScenarioLog } from './ScenarioLog'
import { Scenarios } from './Scenarios'
import { useScenarioRun } from './useScenarioRun'

type CalendarApp = SimulatedCalendar['calendarApp']

const MAX_SHOWN = 100

/**
 * Runs scenarios that fill and change the phone's calendar. In browsers, where the calendar is simulated, this page
 * also replaces the phone's own calendar app.
 */
export function PhonePage() {
  const { lines, ...run } = useScenarioRun()
  const scenarios = phoneOwner ? (
    <Scenarios {...run} />
  ) : (
    <AppText>Only iPhones have a calendar to connect.</AppText>
  )
  return (
    <ScreenFrame title="Phone" back="/dev/gallery?page=tools">
      <FrameScroll>
        {simulatedCalendar ? (
          <SimulatedPhone calendarApp={simulatedCalendar.calendarApp}>{scenarios}</SimulatedPhone>
        ) : (
          scenarios
        )}
      </FrameScroll>
      {lines.length > 0 && <ScenarioLog lines={lines} />}
    </ScreenFrame>
  )
}

/** `children`, the scenarios, are above the events, because there can be many events. */
function SimulatedPhone({
  calendarApp,
  children,
}: PropsWithChildren<{ calendarApp: CalendarApp }>) {
  const { permission, answer, calendars, events } = useSimulatedPhone(calendarApp)
  return (
    <>
      <View>
        <SectionLabel label="Access" />
        <ListGroup>
          <Row
            title="Fendles may"
            trailing={PERMISSIONS[permission]}
            chevron
            onPress={() => choosePermission((picked) => calendarApp.setPermission(picked))}
          />
          <Row
            title="When asked, answers"
            trailing={PERMISSIONS[answer]}
            chevron
            last
            onPress={() =>
              choosePermission((picked) => calendarApp.setPermission(permission, picked))
            }
          />
        </ListGroup>
      </View>
      <Calendars calendarApp={calendarApp} calendars={calendars} />
      {children}
      {calendars.length > 0 && (
        <Events calendarApp={calendarApp} calendars={calendars} events={events} />
      )}
    </>
  )
}

function useSimulatedPhone(calendarApp: CalendarApp) {
  // The React Compiler would cache the first result of `events()`, because it can't see that the
  // result changes.
  'use no memo'
  const state = useSyncExternalStore(calendarApp.subscribe, calendarApp.getSnapshot)
  return { ...state, events: calendarApp.events() }
}

const PERMISSIONS: Record<CalendarPermission, string> = {
  undetermined: 'ask',
  allowed: 'read and write',
  write_only: 'only add events',
  denied: 'do nothing',
  restricted: 'not even ask',
}

function choosePermission(pick: (permission: CalendarPermission) => void): void {
  const permissions = Object.keys(PERMISSIONS) as CalendarPermission[]
  showActionMenu(
    permissions.map((permission) => ({
      label: PERMISSIONS[permission],
      run: () => pick(permission),
    })),
  )
}

const COLOURS = ['#1badf8', '#cc73e1', '#63da38', '#ff9500', '#a2845e']

function Calendars({
  calendarApp,
  calendars,
}: {
  calendarApp: CalendarApp
  calendars: readonly ListedCalendar[]
}) {
  const [name, setName] = useState('')
  const add = () => {
    if (name.trim() === '') return
    calendarApp.addCalendar({ title: name, colour: at(COLOURS, calendars.length % COLOURS.length) })
    setName('')
  }
  const change = ({ id, readOnly }: ListedCalendar) =>
    showActionMenu([
      {
        label: readOnly ? 'Let it be changed' : 'Make it read-only',
        run: () => calendarApp.changeCalendar(id, { readOnly: !readOnly }),
      },
      {
        label: 'Delete with its events',
        isDestructive: true,
        run: () => calendarApp.removeCalendar(id),
      },
    ])
  return (
    <View style={styles.part}>
      <Field label="New calendar" value={name} onChangeText={setName} onSubmitEditing={add} />
      <ListGroup>
        {calendars.length === 0 && <Row title="No calendars" last />}
        {calendars.map((calendar, index) => (
          <Row
            key={calendar.id}
            title={calendar.title}
            trailing={calendar.readOnly ? 'read-only' : undefined}
            chevron
            last={index === calendars.length - 1}
            onPress={() => change(calendar)}
          />
        ))}
      </ListGroup>
    </View>
  )
}

type EventsProps = {
  calendarApp: CalendarApp
  calendars: readonly ListedCalendar[]
  events: readonly PhoneEvent[]
}

function Events({ calendarApp, calendars, events }: EventsProps) {
  const [text, setText] = useState('')
  const [eventToMove, setEventToMove] = useState<PhoneEvent | null>(null)
  const zone = getDeviceTimezone()
  const today = dayKeyInZone(clockNow(), zone)
  const { id: calendarId } = at(calendars, 0)
  const titleOf = (id: string) => calendars.find((one) => one.id === id)?.title

  function add(): void {
    const start = { day: null, minute: null }
    const { name, span } = readEventDraft(withText(EMPTY_EVENT, text), { today, zone, start })
    if (name === null) return
    calendarApp.addEvent({ calendarId, title: name, when: whenOfSpan(span, zone) })
    setText('')
  }

  const change = (event: PhoneEvent) =>
    showActionMenu([
      ...(text.trim() === ''
        ? []
        : [
            {
              label: `Rename to “${text}”`,
              run: () => calendarApp.changeEvent(event, { title: text }),
            },
          ]),
      { label: 'Change when it is', run: () => setEventToMove(event) },
      ...calendars
        .filter(({ id }) => id !== event.calendarId)
        .map(({ id, title }) => ({
          label: `Move to ${title}`,
          run: () => calendarApp.moveToCalendar(event.id, id),
        })),
      { label: 'Delete', isDestructive: true, run: () => calendarApp.removeEvent(event) },
    ])

  return (
    <View style={styles.part}>
      <Field
        label="Event"
        placeholder="Dinner Friday at 8"
        value={text}
        onChangeText={setText}
        onSubmitEditing={add}
      />
      <ListGroup>
        {events.length === 0 && <Row title="No events" last />}
        {events.slice(-MAX_SHOWN).map((event) => (
          <Row
            key={`${event.id} ${event.originalStart}`}
            title={event.title}
            fact={chipWording(spanOf(event, zone), today)}
            trailing={titleOf(event.calendarId)}
            onPress={() => change(event)}
            testID="phone-event"
          />
        ))}
      </ListGroup>
      {eventToMove && (
        <EventWhenSheet
          visible
          span={spanOf(eventToMove, zone)}
          onDone={(span) => {
            setEventToMove(null)
            calendarApp.changeEvent(eventToMove, { when: whenOfSpan(span, zone) })
          }}
          onClose={() => setEventToMove(null)}
        />
      )}
    </View>
  )
}

function spanOf({ when }: PhoneEvent, zone: string): WhenSpan {
  const times = eventTimesOf(when, zone)
  const found = times && spanOfEvent(times, zone)
  if (!found) throw new Error('The phone has an event without a time.')
  return found.span
}

const styles = StyleSheet.create({ part: { gap: space.s3 } })
