/**
 * Holds a flat list of short notes as they might come from another device, each with an age in
 * days and an optional folder. A folder is one string, and a slash marks a level, as in
 * `Kitchen/Bread`, so the nesting exists only in the text and not in the data structure. The
 * shared `overheard` constant must be defined before the list, because the list reads it while the
 * module loads.
 */
type OldNote = { folder?: string; title?: string; daysAgo: number; text: string }

/** Twice in the list below, to show how an import skips duplicates. */
const overheard: OldNote = {
  title: 'Overheard, lift',
  daysAgo: 1015,
  text: '“It’s not a short cut if you explain it the whole way.”',
}

/**
 * Entries are grouped by folder and not sorted by age: the first three are 1490, 1321 and 1260
 * days old, then the next folder starts at 1402. Those without a folder come last. The two
 * `overheard` entries are one object, so an edit to it changes both and they stay equal. Another
 * note stands between them, so comparing only neighbours would not find the pair.
 */
export const oldPhoneNotes: OldNote[] = [
  {
    folder: 'Garden',
    title: 'Balcony, before the allotment',
    daysAgo: 1490,
    text: `Four boxes, north-west, and wind that takes the petals off.

- Chives: immortal
- Strawberries: eleven, of which the magpie had nine
- Beans: up to the neighbour’s railing. She says she doesn’t mind`,
  },
  {
    folder: 'Garden',
    title: 'Waiting list',
    daysAgo: 1321,
    text: 'Number 88 for an allotment on the hill. Last spring we were number 91. At this speed I’ll be sixty.',
  },
  {
    folder: 'Garden',
    title: 'Slugs',
    daysAgo: 1260,
    text: 'Beer works. They come from three balconies away for it.',
  },
  {
    folder: 'Kitchen/Bread',
    title: 'First loaf',
    daysAgo: 1402,
    text: `Flat as a plate and twice as hard. What went wrong, says the internet:

1. Water too hot
2. Impatience
3. Impatience`,
  },
  {
    folder: 'Kitchen/Bread',
    title: 'Name for the starter',
    daysAgo: 1398,
    text: 'Gunnar. After the uncle who also doubles in size when he gets warm.',
  },
  {
    folder: 'Kitchen/Bread',
    title: 'Crispbread, Katrin’s way',
    daysAgo: 1105,
    text: `Rye, salt, water, and roll it until you can read the table through it. **Four minutes** at the hottest the oven can do, and stand beside it.`,
  },
  {
    folder: 'Old flat',
    title: 'Meter readings',
    daysAgo: 1188,
    text: `| | In | Out |
| --- | --- | --- |
| Electricity | 20,418 | 26,902 |
| Water | 311 | 388 |`,
  },
  {
    folder: 'Old flat',
    title: 'What stays for the next ones',
    daysAgo: 1183,
    text: `- [x] The curtain rail
- [x] Spare key from Mrs Öberg
- [ ] Tell them about the third stair`,
  },
  {
    folder: 'Old flat',
    title: 'Paint',
    daysAgo: 1190,
    text: 'Hall: “Fog on Water”. Kitchen: “Quiet Butter”. Never again: “Fresh Mint”.',
  },
  {
    folder: 'Concerts',
    title: 'St Matthew, Haga church',
    daysAgo: 1302,
    text: 'Three hours on a wooden bench and I’d sit down again right away. The boy in the second row fell asleep exactly at the earthquake.',
  },
  {
    folder: 'Concerts',
    title: 'Accordion in the tunnel',
    daysAgo: 988,
    text: 'Not a concert, officially. Best one this year.',
  },
  {
    title: 'Doctor’s number',
    daysAgo: 1420,
    text: 'Mornings only, and let it ring.',
  },
  overheard,
  {
    title: 'Shoe sizes',
    daysAgo: 940,
    text: 'Juno 24, and by the time you read this 26. Elias 44, left foot 45.',
  },
  overheard,
  { title: 'New note', daysAgo: 1201, text: '' },
]
