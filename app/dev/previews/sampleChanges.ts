import { type ChangeEvent, groupChangesByDay } from '../../features/librarian/changes/changeDays'

const NOW = new Date('2026-08-24T18:00:00.000Z')

const change = (id: string, occurredAt: string, title: string, evidence: string): ChangeEvent => ({
  id,
  occurredAt,
  title,
  evidence,
  kind: 'act',
  state: 'done',
})

const events: ChangeEvent[] = [
  change(
    'filing',
    '2026-08-24T09:12:00.000Z',
    'Filed 5 places into Travel / Japan',
    'From "5 places to eat in kyoto" · Instagram',
  ),
  change(
    'extraction',
    '2026-08-24T08:40:00.000Z',
    'Made 4 tasks from "weekend ideas"',
    'try the thai place · watch past lives · +2',
  ),
  change(
    'move',
    '2026-08-24T07:05:00.000Z',
    'Moved masala dosa into Cooking / Breakfast',
    'You moved 2 like this before',
  ),
  {
    ...change(
      'merge',
      '2026-08-23T16:30:00.000Z',
      'Kept monk as one place, not four',
      'Instagram · Eater · Maps · "maren said go"',
    ),
    kind: 'merge',
  },
  change(
    'taxonomy',
    '2026-08-23T15:02:00.000Z',
    'Started Travel / Japan / Kyoto',
    '48 saves moved in',
  ),
  {
    ...change(
      'date',
      '2026-08-23T14:20:00.000Z',
      'Set the day on "make masala dosa" to Sun 25 Aug',
      'from "sunday morning"',
    ),
    state: 'undone',
  },
]

/** The time zone is fixed, so that the changes look the same on every device. */
export const sampleChanges = groupChangesByDay(events, { now: NOW, zone: 'UTC' })
