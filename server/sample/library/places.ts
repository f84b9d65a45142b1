/*
 * Builds two collections of places, one around a single town and one spread over the world, which
 * travel.ts nests in its own list. A small helper turns a name, an address and a few optional
 * facts into a full entry, and it runs for each place while the module loads. Its results go
 * either straight into `holds` or into the `about` list of a note that mentions them. Entries that
 * need more than the helper can express, such as the museum page with hours and phone, are written
 * out in full.
 */
import type { SampleFendle, SampleThing } from '../sampleTypes'

/**
 * Latitude comes first, in decimal degrees, with south and west negative: Wellington is [-41.2866,
 * 174.7756]. The labels only document the order. Both members are plain numbers, so a swapped pair
 * still compiles and puts the place somewhere else.
 */
type Coordinates = [lat: number, lng: number]

/** `twin` distinguishes the place from another with the same name. */
type PlaceFacts = { type?: string; at?: Coordinates; visitedDaysAgo?: number; twin?: string }

/**
 * Pass null for `address` when there is none to show; the parameter is required, so leaving it out
 * is a compile error. `facts` may be omitted entirely: `place('The pool with the long slide',
 * null)` yields an entry with nothing but its kind and name filled in. The result carries no
 * `daysAgo`, only the age of a visit if one was given.
 */
function place(name: string, address: string | null, facts: PlaceFacts = {}): SampleThing {
  // The `= []` default matters for places without coordinates. Destructuring an undefined `at`
  // would throw while the module loads, whereas an empty array simply leaves `lat` and `lng`
  // undefined.
  const { type, at: [lat, lng] = [], visitedDaysAgo, twin } = facts
  // Spreading null, undefined, false or an empty string adds no keys, so a missing address or type
  // leaves its property out altogether. `lat`, `lng` and `twin` are written directly and remain as
  // keys with the value undefined. The visit is compared with undefined instead of being tested
  // for truth, because 0 is a valid age: it gives `state: 'visited'` with `stateDaysAgo: 0`, where
  // a plain truth test would lose the visit. With 5, as for Slottsskogen, both properties are set
  // together.
  return {
    kind: 'place',
    name,
    lat,
    lng,
    twin,
    ...(address && { formattedAddress: address }),
    ...(type && { attributes: { subtype: type } }),
    ...(visitedDaysAgo !== undefined && { state: 'visited', stateDaysAgo: visitedDaysAgo }),
  }
}

/**
 * Shared by the three places at Kungstorget below, so they land on exactly the same point and one
 * edit moves them all. Grouping by distance can't pull them apart at any zoom. It has to stand
 * above `guests`, whose `place` calls read it during loading; a `const` used before its line
 * throws.
 */
const MARKET_HALL: Coordinates = [57.7041, 11.9689]

/** Many places in one town, so that the map has something to group. */
export const guests: SampleFendle = {
  name: 'Göteborg for guests',
  colour: 'viridian',
  description: 'What we show to people who stay for the weekend.',
  holds: [
    {
      note: 'day with guests',
      daysAgo: 26,
      title: 'A day for guests who like to walk',
      text: `Buns at Surdegen before the queue, then slowly through Slottsskogen: the seals are fed at two. Over the hill to the Museum of Small Boats, which takes exactly one hour. Soup at Soppköket. If it rains, Haga Antikvariat has armchairs. And in the evening Ramberget, with a blanket, for the lights of the harbour.`,
      about: [
        place('Surdegen', 'Haga Nygata 19, 413 01 Göteborg', {
          type: 'cafe',
          at: [57.6983, 11.9571],
          visitedDaysAgo: 12,
        }),
        place('Slottsskogen', 'Göteborg', {
          type: 'park',
          at: [57.6853, 11.9424],
          visitedDaysAgo: 5,
        }),
        place('Museum of Small Boats', 'Karl Johansgatan 61, 414 55 Göteborg', {
          type: 'museum',
          at: [57.6912, 11.9231],
        }),
        place('Soppköket', 'Mariaplan 3, 414 74 Göteborg', {
          type: 'restaurant',
          at: [57.6869, 11.9163],
          visitedDaysAgo: 26,
        }),
        place('Haga Antikvariat', 'Landsvägsgatan 7, 413 04 Göteborg', {
          type: 'shop',
          at: [57.6971, 11.9546],
        }),
        place('Ramberget', 'Hisingen, Göteborg', {
          type: 'mountain',
          at: [57.7169, 11.934],
          visitedDaysAgo: 210,
        }),
      ],
    },
    {
      note: 'flat rocks',
      daysAgo: 141,
      text: '57.6147, 11.7762',
    },
    {
      note: 'foghorn museum',
      daysAgo: 17,
      text: '{site}/foghorn-museum.html',
      page: {
        kind: 'place',
        name: 'The Foghorn Museum',
        state: 'visited',
        stateDaysAgo: 15,
        detailsReadDaysAgo: 17,
        picture: 'harbour',
        lat: 57.6921,
        lng: 11.9065,
        formattedAddress: 'Fiskhamnsgatan 12, 414 58 Göteborg, Sweden',
        attributes: {
          subtype: 'museum',
          hours: ['Tue–Fri 11:00–17:00', 'Sat–Sun 10:00–18:00'],
          phone: '+46 31 555 01 42',
          url: '{site}/foghorn-museum.html',
        },
      },
    },
    place('Kafé Norrsken', 'Linnégatan 40, 413 04 Göteborg', {
      type: 'cafe',
      at: [57.6942, 11.9503],
      visitedDaysAgo: 44,
    }),
    place('Krogen Tre Måsar', 'Stigbergstorget 8, 414 63 Göteborg', {
      type: 'restaurant',
      at: [57.6995, 11.9337],
      visitedDaysAgo: 97,
    }),
    place('Barometern', 'Andra Långgatan 21, 413 28 Göteborg', {
      type: 'bar',
      at: [57.6991, 11.9478],
    }),
    place('Teater Trossen', 'Järntorget 5, 413 04 Göteborg', {
      type: 'theatre',
      at: [57.6999, 11.9526],
      visitedDaysAgo: 61,
    }),
    place('Ostdisken', 'Kungstorget, 411 17 Göteborg', {
      type: 'shop',
      at: MARKET_HALL,
      visitedDaysAgo: 8,
    }),
    place('Fisk & dill', 'Kungstorget, 411 17 Göteborg', { type: 'restaurant', at: MARKET_HALL }),
    place('Kaffet i hallen', 'Kungstorget, 411 17 Göteborg', { type: 'cafe', at: MARKET_HALL }),
    place('Botaniska trädgården', 'Carl Skottsbergs gata 22A, 413 19 Göteborg', {
      type: 'park',
      at: [57.6826, 11.9517],
      visitedDaysAgo: 33,
    }),
    place('Askimsbadet', 'Askim, Göteborg', {
      type: 'beach',
      at: [57.6289, 11.926],
      visitedDaysAgo: 152,
    }),
    place('Göteborgs centralstation', 'Drottningtorget 5, 411 03 Göteborg', {
      type: 'station',
      at: [57.7089, 11.9733],
      visitedDaysAgo: 19,
    }),
    place('Hotell Fyren', 'Packhusplatsen 9, 411 13 Göteborg', {
      type: 'hotel',
      at: [57.7084, 11.9605],
    }),
    place('The bench with the cranes', null, { at: [57.7011, 11.9302], visitedDaysAgo: 3 }),
    place('The pool with the long slide', null),
    place('Samira’s falafel', 'Somewhere behind Olskroken', { type: 'restaurant' }),
  ],
}

/**
 * The list covers awkward cases for a map. Suva lies at longitude 178.4415 and Honolulu at
 * -157.8583: plain subtraction gives about 336.3 degrees, but the short way over the 180 degree
 * line is about 23.7. Kafé Norrsken also appears in `guests` under the same name, and only this
 * one has a `twin`, so dropping it would leave address and coordinates as the only difference.
 * Despite the collection's name, some places carry a visit, such as Kyoto with 894 days. Katrin is
 * written as a literal because `place` can only produce places.
 */
export const wishes: SampleFendle = {
  name: 'One day',
  colour: 'azure',
  description: 'Far away, or only not yet.',
  holds: [
    {
      note: 'pacific islands',
      daysAgo: 73,
      title: 'Islands, when the children are tall',
      text: `Elias has drawn it on the kitchen table: Suva, then the slow ferry to Levuka. A week later Honolulu, because the planes stop there anyway, and on to Hilo, where it rains every day and everything grows. Between them is nothing but water. That is the point, he says.`,
      about: [
        place('Suva', 'Suva, Central, Fiji', { type: 'town', at: [-18.1416, 178.4415] }),
        place('Levuka', 'Levuka, Eastern, Fiji', { type: 'town', at: [-17.6833, 178.8333] }),
        place('Honolulu', 'Honolulu, Hawaii, United States', {
          type: 'town',
          at: [21.3069, -157.8583],
        }),
        place('Hilo', 'Hilo, Hawaii, United States', { type: 'town', at: [19.7297, -155.09] }),
      ],
    },
    {
      note: 'north by train',
      daysAgo: 51,
      title: 'North, all of it by train and ship',
      text: `Bergen first, up Fløyen on foot and down by the little railway. Then the ship to Stromness, if it still goes. Katrin knows a house there with a stove.`,
      about: [
        place('Bergen', 'Bergen, Vestland, Norway', {
          type: 'town',
          at: [60.3929, 5.3241],
          visitedDaysAgo: 1460,
        }),
        place('Fløyen', 'Bergen, Norway', { type: 'mountain', at: [60.3945, 5.3434] }),
        place('Stromness', 'Stromness, Scotland, United Kingdom', {
          type: 'town',
          at: [58.9647, -3.296],
        }),
        { kind: 'person', name: 'Katrin' },
      ],
    },
    place('Kafé Norrsken', 'Möllevångsgatan 12, 214 20 Malmö', {
      type: 'cafe',
      at: [55.5917, 13.0081],
      twin: 'Malmö',
    }),
    place('Ystad', 'Ystad, Skåne, Sweden', {
      type: 'town',
      at: [55.4297, 13.8204],
      visitedDaysAgo: 520,
    }),
    place('Aarhus', 'Aarhus, Central Jutland, Denmark', { type: 'town', at: [56.1567, 10.2108] }),
    place('The Lighthouse Library', 'Skagen, Denmark', { at: [57.7209, 10.5839] }),
    place('Reykjavík', 'Reykjavík, Capital Region, Iceland', {
      type: 'town',
      at: [64.1355, -21.8954],
    }),
    place('Hotel Vento', 'Rua das Flores 88, Porto, Portugal', {
      type: 'hotel',
      at: [41.1437, -8.6129],
    }),
    place('Bar Saudade', 'Rua da Bica 14, Lisboa, Portugal', {
      type: 'bar',
      at: [38.7095, -9.1464],
    }),
    place('Café do Joaquim', 'Rua das Janelas Verdes 31, Lisboa, Portugal', {
      type: 'cafe',
      at: [38.7052, -9.1601],
    }),
    place('Trieste', 'Trieste, Friuli Venezia Giulia, Italy', {
      type: 'town',
      at: [45.6495, 13.7768],
    }),
    place('Teatro dei Piccoli', 'Via del Sale 3, Trieste, Italy', {
      type: 'theatre',
      at: [45.6483, 13.7682],
    }),
    place('Museum of Umbrellas', 'Edinburgh, United Kingdom', {
      type: 'museum',
      at: [55.9496, -3.1915],
    }),
    place('Kyoto', 'Kyoto, Japan', { type: 'town', at: [35.0211, 135.7538], visitedDaysAgo: 894 }),
    place('Noodles by the Bridge', 'Pontocho, Kyoto, Japan', {
      type: 'restaurant',
      at: [35.0055, 135.7708],
      visitedDaysAgo: 894,
    }),
    place('Kanazawa', 'Kanazawa, Ishikawa, Japan', {
      type: 'town',
      at: [36.6, 136.6167],
      visitedDaysAgo: 899,
    }),
    place('Wellington', 'Wellington, New Zealand', { type: 'town', at: [-41.2866, 174.7756] }),
    place('Museu dos Relógios Parados', 'Largo do Tempo 2, Porto, Portugal', {
      type: 'museum',
      at: [41.1456, -8.6108],
    }),
    place('Ryokan Tsubaki', 'Higashiyama, Kanazawa, Japan', {
      type: 'hotel',
      at: [36.5722, 136.6667],
      visitedDaysAgo: 898,
    }),
    place('Kaimana Beach', 'Honolulu, Hawaii, United States', {
      type: 'beach',
      at: [21.2642, -157.8213],
    }),
    place('The Paper Boat Shop', 'Willis Street 70, Wellington, New Zealand', {
      type: 'shop',
      at: [-41.2899, 174.7747],
    }),
    place('The beach with the whale bones', null, { type: 'beach' }),
  ],
}
