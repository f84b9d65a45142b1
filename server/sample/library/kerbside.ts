/*
 * Supplies the articles of an invented newspaper and, built from their addresses, a collection of
 * notes that saved them. A small helper turns each short address into a site path, the list of
 * posts is made with it, and the collection then maps those paths, plus one that has no post, to
 * notes. The posts keep title, words and picture, while the notes carry just the address, so the
 * two sides meet only through that path. Everything is computed while the module loads, so the
 * helper, the list and GONE must stay above the code that uses them; const values cannot be read
 * before their line has run.
 */
import type { SampleFendle } from '../sampleTypes'

/** `picture` is the name of a file in `pictures/`, without ".webp". */
export type SamplePost = { address: string; title: string; says: string; picture?: string }

/**
 * Adds the /kerbside/ prefix in one place, so callers pass the bare last part: one-glove becomes
 * /kerbside/one-glove. The result starts with a slash and has no host, which lets it be joined
 * straight onto {site}. Passing a full path would double the prefix, and two posts with the same
 * last part would end up with the same address and therefore the same note name below. When
 * picture is left out, the key still exists with the value undefined; JSON.stringify drops such a
 * key, but a test with the in operator finds it.
 */
const post = (address: string, title: string, says: string, picture?: string): SamplePost => ({
  address: `/kerbside/${address}`,
  title,
  says,
  picture,
})

/** The articles of "The Kerbside Post", an invented newspaper. */
export const kerbsidePosts: SamplePost[] = [
  post(
    'one-glove',
    'One glove, still waving',
    'Somebody put it on the fence post so that its owner would see it. It has greeted the number 6 bus for eleven weeks, and the driver has begun to greet back.',
  ),
  post(
    'puddle-with-a-name',
    'The puddle that got a name',
    'The council filled it three times. The fourth time the school sent a letter, with forty signatures and a drawing of a duck. It is now called Lake Thursday.',
  ),
  post(
    'tram-bell',
    'Who rings when nobody is there',
    'At 4:50 the first tram rings at the empty crossing. The driver says it is for the baker, who says it is for the cat.',
    'tram',
  ),
  post(
    'chalk-line',
    'A chalk line two kilometres long',
    'It begins at the nursery and ends at the harbour, and it never once leaves the pavement. Nobody knows who drew it. The chalk was blue, then yellow, then a brick.',
  ),
  post(
    'stairs-to-nothing',
    'Eleven steps to nothing',
    'The house is gone since 1971, its steps are not. On warm evenings they are the best seats in the street, and the top one has to be booked.',
  ),
  post(
    'umbrella-tree',
    'The tree that catches umbrellas',
    'After each storm the lime at the corner has new ones. The ladder comes on Mondays; whoever finds theirs leaves a coin for the ladder.',
  ),
  post(
    'cat-on-the-timetable',
    'A cat on the timetable',
    'She sleeps on the warm box under the timetable from seven to nine. Since she does, people here know by heart when the tram comes.',
    'cat',
  ),
  post(
    'smallest-square',
    'The smallest square in town',
    'Two by three metres, one bench, one lamp, and a street sign larger than both. It was left over when two plans didn’t meet.',
  ),
  post(
    'free-chairs',
    'Chairs to take along',
    'A carpenter puts a chair on the pavement each first Sunday. On the seat it says: take me where people stand.',
  ),
  post(
    'lost-letter',
    'A letter that took the long way',
    'It fell behind a postbox in 1988 and came out when the box was painted. The address was a shop for buttons. The shop still sells buttons.',
  ),
  post(
    'bees-in-the-signal',
    'Bees in the traffic light',
    'They moved in behind the green. Until the beekeeper came, the crossing showed red for a day and a half, and nobody was late for anything.',
  ),
  post(
    'bench-with-a-view',
    'A bench that looks at a wall',
    'It was meant to face the river. The man who mounted it had the plan upside down. The ivy on that wall has never been watched so well.',
  ),
  post(
    'harbour-steps',
    'How to read the harbour steps',
    'The green line is the tide, the white one is salt, and the scratches are from a piano that was to go to the island in 1962.',
    'harbour',
  ),
  post(
    'kerb-garden',
    'A garden as wide as a hand',
    'Between kerb and wall there is room for thyme, three poppies and a sign that asks bicycles to lean elsewhere. Bicycles obey.',
    'seedlings',
  ),
  post(
    'whistling-drain',
    'The drain that whistles',
    'With wind from the west it gives a G. The choir that rehearses above it tunes to it, and sings a little flat in summer.',
  ),
  post(
    'shop-for-one-thing',
    'A shop for one thing',
    'It sells string. Thick, thin, tarred, and on Fridays the short ends, in a bag marked “string too short to use”.',
  ),
  post(
    'night-baker',
    'Bread at the back door',
    'Whoever knocks twice between three and four gets what is bent. Nurses, drivers and one judge have known it for years.',
    'loaf',
  ),
  post(
    'clock-in-the-ground',
    'A clock in the ground',
    'The tower was sold, the clock was not. It lies under glass in front of the bank, and one reads the time with a bowed head.',
  ),
  post(
    'snow-paths',
    'What the snow remembers',
    'On the first white morning one sees where people really walk. A planner photographs it from the roof, before breakfast.',
  ),
  post(
    'borrowed-shade',
    'Shade to borrow',
    'Four parasols on wheels stand at the fountain. One pushes them where one likes, and by evening they always stand in a circle.',
  ),
  post(
    'door-number-zero',
    'Number zero',
    'The street was numbered from the second house on. The first one got a zero, and its mail comes on the day after.',
  ),
  post(
    'lamp-for-moths',
    'A lamp that goes out for moths',
    'In June the lamp by the allotments is dark from eleven on. In exchange, everybody there owns a very small torch.',
    'allotment',
  ),
  post(
    'two-bakers',
    'Two bakers, one pavement',
    'They haven’t spoken since 1994. Each sweeps exactly half of it, and the seam in the middle is the cleanest spot in town.',
  ),
  post(
    'bus-stop-library',
    'Books that wait for the bus',
    'Take one, leave one, and get off where you have finished it. The atlas has been to the end of the line and back.',
    'bookshelf',
  ),
  post(
    'fence-of-doors',
    'A fence made of doors',
    'Nine of them, from nine houses that were pulled down. Three can still be opened, and one has a bell that works.',
  ),
  post(
    'rain-gauge',
    'The man who measures the rain',
    'Every morning at seven, in a jam jar, since 1979. The weather office rings him when its own numbers look odd.',
  ),
  post(
    'painted-shadow',
    'The shadow that stayed',
    'Somebody painted the shadow of the old elm on the asphalt before it was felled. Children still stand in it when it is hot.',
  ),
  post(
    'slow-crossing',
    'Green for the slow',
    'Whoever presses twice gets nine seconds more. The button doesn’t say so. The whole street does.',
  ),
  post(
    'last-issue-but-one',
    'The last issue but one',
    'We always said that the next one would be the last. It is easier to write when one doesn’t have to end well.',
  ),
]

/** A saved article that the newspaper no longer has. */
const GONE = '/kerbside/the-last-phone-box'

/**
 * GONE comes first and has index 0, so its note is 640 days old. The first post has index 1 and
 * gets 649, and the last of the 29 posts has index 29 and gets 640 + 9 * 29 = 901, so later
 * entries in the list are older. Inserting a post makes each one after it nine days older. GONE is
 * written out with its prefix because it does not go through post, and it stays out of
 * kerbsidePosts, so its address leads to no article there. In the text only ${address} is filled
 * in, which gives {site}/kerbside/one-glove with {site} left as it is.
 */
export const kerbside: SampleFendle = {
  name: 'Kerbside Post',
  icon: '🗞️',
  description: 'Saved from the paper, before it closed',
  holds: [GONE, ...kerbsidePosts.map(({ address }) => address)].map((address, index) => ({
    note: address,
    daysAgo: 640 + 9 * index,
    text: `{site}${address}`,
    isImported: true,
  })),
}
