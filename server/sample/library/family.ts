/*
 * Describes the family branch of the sample library: a busy top-level fendle and two nested ones,
 * for presents and for a child's school matters. Its entries lean on each other through exact
 * titles, as notes name the event they belong to, and through day offsets that have to tell one
 * story. The other sample files pick out its notes by their `note` names and its tasks by their
 * full titles. Renaming an entry here therefore means changing it there as well.
 */
import type { SampleFendle } from '../sampleTypes'

/**
 * “seventy speech” and “long table” name the event “Mamma turns seventy” in `events`, so its title
 * has to stay the same in all three. The visit starts on day 10 and lasts three days, which takes
 * in the dinner on day 12. The diorama note was written a day ago and says nine days, hence the
 * school event on day 8. The weekly swimming from day -19 next falls on day 2. `INTERVAL=1` is the
 * default, so that rule equals plain `FREQ=WEEKLY`. The microscope's `newPrice` of 699 lies 50
 * below its saved price.
 */
export const family: SampleFendle = {
  name: 'Family',
  icon: '❤️',
  colour: 'carmine',
  holds: [
    {
      note: 'who needs what',
      daysAgo: 2,
      title: 'Who needs what this week',
      text: `**Juno:** gym bag on the third hook, a box for the diorama, somebody to practise the seven times table with
**Tove:** rain trousers (where?), vaccination
**Elias:** sleep
**Me:** also sleep, and an hour with the door closed`,
    },
    {
      note: 'call with mamma',
      daysAgo: 9,
      text: `Mamma’s knee is better, the neighbour’s isn’t. She has found the photographs from Öland and wants to look at them *together*, “not on a telephone”. Weekend after the jury?`,
      about: [{ kind: 'person', name: 'Mamma' }],
    },
    {
      note: 'mats and katrin',
      daysAgo: 33,
      title: 'Besuch aus Hamburg',
      text: `Katrin schreibt:

> Wir kommen mit dem Zug, kurz nach sechs. Bitte nicht kochen! Wir bringen Brot, Käse und diesen schrecklichen Likör mit. Mats schläft auf dem Sofa, er behauptet, das sei gut für den Rücken.

- [ ] Sofa ausziehen, Decken bei Samira leihen
- [ ] Trotzdem etwas kochen`,
      about: [
        { kind: 'person', name: 'Katrin' },
        { kind: 'person', name: 'Mats' },
      ],
    },
    {
      note: 'tove words',
      daysAgo: 71,
      title: 'Tove’s dictionary',
      text: `**flutterby**: butterfly
**the outside fridge**: winter
**yesternight**: any time before now
**I am not tired, my eyes are heavy**: (said asleep)
**biblio-take**: the library, where one takes books`,
      about: [{ kind: 'person', name: 'Tove' }],
    },
    { task: 'Sign Juno’s swimming form', day: -1 },
    { task: 'Find the rain trousers', day: 0, time: '07:45' },
    { task: 'Book Tove’s vaccination', day: 2, time: '09:00' },
    { task: 'Print the photographs for Mamma', day: 8 },
    { task: 'Call Mamma', day: 4, time: '18:00', repeat: 'FREQ=WEEKLY;INTERVAL=1' },
    { task: 'Pick up the parcel for Samira', doneDaysAgo: 1 },
    { event: 'Juno’s swimming', day: -19, from: '16:30', to: '17:15', repeat: 'FREQ=WEEKLY' },
    { event: 'Tove’s name day', day: -11 },
    {
      event: 'Theatre with Elias',
      day: -8,
      from: '19:00',
      to: '21:30',
      venue: 'Stadsteatern',
      state: 'attended',
    },
    {
      event: 'Mamma turns seventy',
      day: 12,
      from: '17:30',
      to: '22:00',
      venue: 'The long table, Klippan',
      tickets: 'KAJ-7204',
      link: '{site}/long-table',
      guests: [
        { name: 'Nora', isSelf: true, answer: 'accepted' },
        { name: 'Elias', isSelf: false, answer: 'accepted' },
        { name: 'Katrin', isSelf: false, answer: 'maybe' },
        { name: 'Mats', isSelf: false, answer: 'unanswered' },
        { name: 'Uncle Bertil', isSelf: false, answer: 'declined' },
      ],
    },
    {
      note: 'seventy speech',
      daysAgo: 3,
      title: 'A speech for Mamma',
      text: `Begin with the bus to Varberg. Not the swan.

Uncle Bertil won’t come, which leaves eleven minutes more for everybody else.`,
      events: ['Mamma turns seventy'],
    },
    {
      note: 'long table',
      daysAgo: 9,
      title: 'Where we could celebrate',
      text: `{site}/long-table`,
      events: ['Mamma turns seventy'],
      page: {
        kind: 'other',
        name: 'The long table',
        pageText:
          'One table for twenty, one menu for all, and the harbour outside. Children eat what they can name.',
        attributes: { url: '{site}/long-table' },
      },
    },
    { event: 'Parents’ evening', day: 6, from: '18:30', to: '20:00', venue: 'Room 2B' },
    { event: 'Mats and Katrin visit', day: 10, days: 3 },
    { event: 'Dentist, Juno', day: 0, from: '15:10', to: '15:40' },
  ],
  fendles: [
    {
      name: 'Presents',
      colour: 'magenta',
      description: 'Written down when someone says it, not when it is needed.',
      holds: [
        {
          note: 'present ideas',
          daysAgo: 13,
          title: 'Said in passing',
          text: `**Elias:** “I’ve never owned a good umbrella.” Also looked at the enamel pot for a long time
**Mamma:** the large-print crosswords, and company
**Juno:** microscope!!! (three exclamation marks, on paper)
**Mats:** nothing. So: cheese
**Samira:** a pomegranate tree. Does that work in a pot?`,
          about: [
            {
              kind: 'product',
              name: 'Children’s microscope',
              state: 'considering',
              detailsReadDaysAgo: 3,
              picture: 'product-microscope',
              pageText:
                'Magnifies a hundred times, survives a fall from the kitchen table, and comes with three slides: onion, salt and wing.',
              newPrice: 699,
              attributes: {
                brand: 'Little Laboratory',
                merchant: 'Little Laboratory',
                price: { amount: 749, currency: 'SEK' },
                availability: 'in_stock',
                productUrl: '{site}/little-laboratory/microscope',
              },
            },
            {
              kind: 'product',
              name: 'Enamel pot, 4 litres',
              state: 'considering',
              detailsReadDaysAgo: 96,
              picture: 'product-pot',
              attributes: {
                brand: 'Havre',
                merchant: 'Kvarnbergs',
                price: { amount: 520, currency: 'SEK' },
                availability: 'in_stock',
                variants: ['Cream', 'Dark green', 'Blue rim'],
              },
            },
          ],
        },
        {
          kind: 'product',
          name: 'Umbrella with eight ribs',
          daysAgo: 13,
          detailsReadDaysAgo: 5,
          picture: 'product-umbrella',
          pageText: 'Cherry wood handle, eight steel ribs, and a strap that doesn’t get lost.',
          attributes: {
            brand: 'Regnell',
            merchant: 'The Tall Umbrella',
            price: { amount: 895, currency: 'SEK' },
            availability: 'back_order',
            variants: ['Midnight blue', 'Bottle green'],
            productUrl: '{site}/tall-umbrella/eight-ribs',
          },
        },
        { task: 'Order the microscope', day: 3 },
      ],
    },
    {
      name: 'Juno',
      colour: 'vermillion',
      holds: [
        {
          note: 'diorama',
          daysAgo: 1,
          title: 'Diorama: the sea floor',
          text: `Due in nine days, so we start in eight. Juno wants a wreck, a squid “with feelings” and real sand.

- [x] Shoe box
- [ ] Sand from the playground (ask first? ask first)
- [ ] Blue cellophane
- [ ] Glue that really sticks
- [ ] Feelings`,
        },
        {
          note: 'seven times table',
          daysAgo: 3,
          text: `7 × 8 is 56: five, six, seven, eight. She found that out herself and ran around the table.`,
        },
        { event: 'Diorama day at school', day: 8 },
      ],
    },
  ],
}
