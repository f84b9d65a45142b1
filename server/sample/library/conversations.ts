import type { SampleConversation } from '../sampleTypes'

/** The model's answers refer to the notes of a turn as n1, n2 and so on. */
export const noraConversations: SampleConversation[] = [
  {
    daysAgo: 0,
    turns: [{ asks: 'File this under Ideas', notes: ['heard on the tram'] }],
  },
  {
    daysAgo: 0,
    turns: [{ asks: 'What did I save about Lisbon?' }],
  },
  {
    daysAgo: 1,
    turns: [
      {
        asks: 'Which tomatoes are worth growing again, and where do they go?',
        notes: ['tomatoes compared', 'soil by bed'],
        model: {
          answer: `**Black Cherry**, two plants, and **Costoluto** for the sauce [n1]. One Green Zebra is enough, and the one from the petrol station tasted of water.

Look at the soil before you choose the bed [n2], and pick everything green before the rainy week: last time the blight came then [n1].`,
        },
      },
    ],
  },
  {
    daysAgo: 4,
    turns: [
      {
        asks: 'What should we pack for the night train? {site}/night-trains.html',
        notes: ['packing'],
        model: {
          answer: `The page says what everybody forgets: **slippers**. The corridor is cold, and your shoes are under somebody else’s suitcase.

Your own list has the rest [n1]:

- ear plugs
- the chargers, each with a name on it
- Kanin, without whom nobody sleeps`,
        },
      },
    ],
  },
  {
    daysAgo: 6,
    turns: [
      {
        asks: 'Put the seeds in with the rest of the garden',
        model: {
          changes: [{ kind: 'merge_fendles', fendle: 'Seeds', text: 'Garden' }],
        },
      },
    ],
  },
  {
    daysAgo: 12,
    recipe: 'Muhammara',
    turns: [{ asks: 'How many walnuts?' }],
  },
  {
    daysAgo: 38,
    turns: [
      {
        asks: 'Write the speech for Mamma’s birthday',
        notes: ['seventy speech'],
        model: {
          answer: `Dear Mamma, dear everybody who found a chair,

It began with the bus to Varberg [n1]. You said that it would come, and so we waited`,
          ends: 'stopped',
        },
      },
      {
        asks: 'Only three sentences, please',
        notes: ['seventy speech'],
        model: { answer: 'Mamma, you taught us to wait for the bus', ends: 'broken' },
      },
    ],
  },
]
