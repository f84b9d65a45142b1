import { FendleGrid } from '@fendles/app/features/home/grid/FendleGrid'
import type { HomeFendle } from '@fendles/app/features/home/grid/useHomeFendles'
import { HomeMastheadTitle } from '@fendles/app/features/home/HomeMastheadTitle'
import { HomeRecentSkeleton } from '@fendles/app/features/home/HomeRecentSkeleton'
import { SaveReceiptRow } from '@fendles/app/features/home/LastSave'
import { RecentNotesRow } from '@fendles/app/features/home/RecentNotesRow'
import type { NoteProgress } from '@fendles/app/parts/notes/progress/noteProgress'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import { pigments } from '@fendles/design/pigments'
import { Section } from '../Section'

const NOW = new Date('2026-03-05T12:00:00Z')

const note: RecentNote = {
  id: idFrom('packing'),
  title: 'Packing for the hut',
  content: `Two nights, **no shop** for ten kilometres.
- [x] Headlamps
- [ ] Rye bread, more than last time
## In the car
- the small stove
- wood, if there is room
1. Key at the neighbour’s
2. Turn the water on`,
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  createdAt: '2026-03-05T08:00:00Z',
  editedAt: '2026-03-05T08:00:00Z',
  isGuess: 0,
  fendleName: 'Weekends',
  fendleColor: pigments.ochre.fill,
  kinds: 'task,place,recipe,book,event',
  openTasks: 1,
  covers: null,
}

const notes: RecentNote[] = [
  note,
  {
    ...note,
    id: idFrom('guess'),
    title: null,
    content: 'Ana says that the ferry has no lunch on Sundays, so eat before.',
    isGuess: 1,
    fendleColor: pigments.azure.fill,
    kinds: null,
    openTasks: 0,
  },
  {
    ...note,
    id: idFrom('loose'),
    title: 'On no fendle',
    fendleName: null,
    fendleColor: null,
  },
]

const progressByTitle: Record<string, NoteProgress> = {
  'Written without a network': { kind: 'waiting' },
  'Going up': { kind: 'sending' },
  'Refused by the server': { kind: 'stuck' },
  'Being sorted': { kind: 'sorting', step: null },
  'With a link to read': { kind: 'sorting', step: 'enriching' },
}

const newNotes = Object.keys(progressByTitle).map((title) => ({
  ...note,
  id: idFrom(title),
  title,
  content: 'Two lines, written a moment ago.',
  fendleName: null,
  fendleColor: null,
  kinds: null,
  openTasks: 0,
}))

const fendleTexts = [
  'Kitchen 🍲 96',
  'Travel ✈️ 41',
  'Work 💼 30',
  'Garden 🌱 24',
  'Photography 📷 18',
  'Reading room 📚 12',
  'Choir 🎵 9',
  'The boat that we share with Samira ⛵ 7',
  'Restaurants 🍜 6',
  'Letters ✉️ 5',
  'Music 🎧 4',
  'Ideas 💡 3',
  'Bicycles 🚲 2',
  'Wood 🪵 1',
  'Taxes 🧾 0',
]
const colours = Object.values(pigments)

const fendles = fendleTexts.map((text, index): HomeFendle => {
  const [itemCount = '', icon = '', ...name] = text.split(' ').reverse()
  return {
    id: text,
    name: name.reverse().join(' '),
    icon,
    color: colours[index]?.fill ?? null,
    itemCount: Number(itemCount),
    newNotes: index % 4 === 2 ? index : 0,
    lastActivityAt: null,
    areCounted: 1,
  }
})

const receipts = [
  'Saved — filing',
  'Saved to Weekends / Huts / The one above the lake',
  'Saved · a task for Tomorrow, 9am',
]

export function HomePage() {
  return (
    <>
      <Section title="Masthead">
        <HomeMastheadTitle now={NOW} zone="Europe/Berlin" />
      </Section>
      <Section title="Recent notes">
        <RecentNotesRow notes={notes} progressByNote={new Map()} now={NOW} zone="Europe/Berlin" />
      </Section>
      <Section title="New notes on their way">
        <RecentNotesRow
          notes={newNotes}
          progressByNote={new Map(Object.entries(progressByTitle))}
          now={NOW}
          zone="Europe/Berlin"
        />
      </Section>
      {[3, 15].map((size) => (
        <Section key={size} title={`${size} fendles`}>
          <FendleGrid fendles={fendles.slice(0, size)} sort="most-notes" />
        </Section>
      ))}
      <Section title="What was saved last">
        {receipts.map((wording) => (
          <SaveReceiptRow
            key={wording}
            receipt={{ noteIds: [note.id], wording }}
            onMove={() => {}}
          />
        ))}
      </Section>
      <Section title="Recent notes while loading">
        <HomeRecentSkeleton line="Getting your library back from the server…" />
      </Section>
    </>
  )
}
