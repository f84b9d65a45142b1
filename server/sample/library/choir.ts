import type { SampleFendle } from '../sampleTypes'

export const choir: SampleFendle = {
  name: 'Choir',
  icon: '🎵',
  colour: 'viridian',
  holds: [
    {
      note: 'rehearsal notes',
      daysAgo: 5,
      title: 'Rehearsal',
      text: `- Bar 32: breathe **after** the comma, all of us, even the tenors
- The soft part is not the slow part
- Altos: we carry the tune from page 4 on. Nobody will thank us

Gunilla: “Sing it as if the window were open.”`,
    },
    {
      note: 'concert clothes',
      daysAgo: 14,
      text: `Concert: dark blue, no perfume, folder in the left hand. Arrive fed.`,
    },
    {
      note: 'song text',
      daysAgo: 50,
      title: 'Uti vår hage',
      text: `Uti vår hage där växa blå bär.
Kom, hjärtans fröjd!
Vill du mig något, så träffas vi där.

*Kom, liljor och akvileja,
kom, rosor och salivia,
kom, ljuva krusmynta,
kom, hjärtans fröjd!*`,
    },
    { task: 'Learn page 4 by heart', day: 4 },
    { event: 'Choir', day: -25, from: '18:30', to: '20:30', repeat: 'FREQ=WEEKLY' },
    { event: 'Concert', day: 19, from: '17:00', to: '18:30', venue: 'Haga kyrka' },
    {
      kind: 'place',
      name: 'Haga kyrka',
      lat: 57.6984,
      lng: 11.9599,
      formattedAddress: 'Haga Kyrkoplan 1, Göteborg',
    },
  ],
}
