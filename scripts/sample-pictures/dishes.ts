/*
 * Draws food, mostly seen from above, as strings of SVG shapes for a surrounding `svg` element.
 * Most dishes build only their food and hand it to `served`, which puts table and plate beneath
 * it, while the others lay their own background. Toppings are scattered by `spot`, whose limit is
 * chosen to suit the size of the topping and the dish. All random values come from one `chance` in
 * the order of the calls, so an extra call shifts every value after it.
 */
import { type Chance, type Drawing, glow, gradient, many, pick, SHADOW } from './drawing'

// Pictures of the sample library, in a frame of 960 by 720.

/** A random rotation, and a random position in a round dish, no further from the middle than `maxDistance`. */
function spot(chance: Chance, maxDistance: number): { x: number; y: number; turn: number } {
  // The square root spreads the points evenly over the area. A draw of 0.25 with a limit of 200
  // gives a distance of 100, so a quarter of the points fall in the inner half of the radius,
  // which is a quarter of the area. Without the root half of them would crowd there.
  const [angle, distance] = [chance(0, 2 * Math.PI), Math.sqrt(chance(0, 1)) * maxDistance]
  return {
    x: 480 + Math.cos(angle) * distance,
    y: 360 + Math.sin(angle) * distance,
    turn: chance(0, 360),
  }
}

/**
 * `table` holds the two colours of a diagonal gradient, and `food` is finished SVG that lies on
 * top of the plate.
 */
type Table = { table: [string, string]; plate?: string; food: string }

/**
 * Draws no random numbers itself; those in `food` are already spent when it is called. It defines
 * the ids `table` and `shadow`, so `food` may use `url(#shadow)` but must not define either id
 * again. The plate has a radius of 300 around 480, 360, the same centre that `spot` uses.
 */
function served({ table, plate = '#f6f1e7', food }: Table): string {
  return `${gradient('table', table, 'x2="1" y2="1"')}${SHADOW}
  <rect width="960" height="720" fill="url(#table)"/>
  ${many(9, (n) => `<path d="M0,${n * 88 + 20} H960" stroke="#000" stroke-width="3" opacity=".1"/>`)}
  <g filter="url(#shadow)"><circle cx="480" cy="360" r="300" fill="${plate}"/></g>
  <circle cx="480" cy="360" r="262" fill="#000" opacity=".06"/>${food}`
}

/**
 * Dividing by 3.82 spreads the 24 points of the icing over one full turn, as 24 / 3.82 is about
 * 6.28. The missing slice is a wedge painted over the cake, so it has to come last. Its clip
 * circle of 222 is a little larger than the cake's 215, which hides the cake's edge there as well.
 */
export const dishLemonCake: Drawing = (chance) =>
  served({
    table: ['#cfdccb', '#a9bfa6'],
    food: `${glow('crumb', '#f6d77b', '#d99a35')}<g filter="url(#shadow)"><circle cx="480" cy="360" r="215" fill="url(#crumb)"/></g>
    <path d="${many(24, (n) => `${n ? 'L' : 'M'}${480 + Math.cos(n / 3.82) * chance(160, 200)},${360 + Math.sin(n / 3.82) * chance(160, 200)} `)}Z" fill="#fffaf0" stroke="#fffaf0" stroke-width="30" stroke-linejoin="round"/>
    ${many(7, (n) => {
      const [x, y] = [480 + Math.cos(n * 0.9) * 112, 360 + Math.sin(n * 0.9) * 112]
      return `<g transform="translate(${x} ${y})"><circle r="42" fill="#f4c21d"/><circle r="35" fill="#fdf0a8"/>
        ${many(8, (part) => `<path d="M0,0 L-7,-30 Q0,-36 7,-30Z" fill="#f8d84a" transform="rotate(${part * 45})"/>`)}</g>`
    })}
    <clipPath id="cake"><circle cx="480" cy="360" r="222"/></clipPath>
    <g clip-path="url(#cake)"><path d="M480,360 L760,240 L760,480Z" fill="#e7e2d9"/>
      <path d="M480,360 L760,240 M480,360 L760,480" stroke="#b87a2a" stroke-width="7"/></g>`,
  })

/**
 * Doesn't use `served`, since the bread lies in a rectangular tray, and so it must include
 * `SHADOW` itself. The ranges for the toppings are narrower than the bread, which spans 112 to 848
 * across: a dimple at 150 with the largest radius of 34 still begins at 116.
 */
export const dishFocaccia: Drawing = (
  chance,
) => `${gradient('stone', ['#4b5257', '#343a3e'])}${gradient('bread', ['#eebd67', '#c88534'], 'x2="1" y2="1"')}${SHADOW}
  <rect width="960" height="720" fill="url(#stone)"/>
  <g filter="url(#shadow)"><rect x="90" y="90" width="780" height="540" rx="34" fill="#1f2426"/></g>
  <rect x="112" y="112" width="736" height="496" rx="40" fill="url(#bread)"/>
  ${many(40, () => `<ellipse cx="${chance(150, 810)}" cy="${chance(150, 570)}" rx="${chance(16, 34)}" ry="${chance(12, 24)}" fill="#a8641f" opacity=".45"/>`)}
  ${many(22, () => {
    const [x, y] = [chance(160, 800), chance(160, 560)]
    return `<g transform="rotate(${chance(0, 180)} ${x} ${y})" stroke="#4d6b33" stroke-linecap="round"><path d="M${x - 34},${y} h68" stroke-width="4"/>
      ${many(7, (n) => `<path d="M${x - 30 + n * 10},${y} l7,-12 M${x - 30 + n * 10},${y} l7,12" stroke-width="5"/>`)}</g>`
  })}
  ${many(130, () => `<rect x="${chance(130, 830)}" y="${chance(130, 590)}" width="7" height="6" fill="#fffdf4"/>`)}`

/**
 * A noodle is 120 long and turns around its middle, so with a limit of 165 its ends stay within
 * 225 of the centre, inside the broth of 242. The rings ignore `turn`, but `spot` draws it all the
 * same.
 */
export const dishNoodles: Drawing = (chance) =>
  served({
    table: ['#6d4b3a', '#4a3026'],
    plate: '#2c3c49',
    food: `<circle cx="480" cy="360" r="242" fill="#a9642c"/>
    ${many(70, () => {
      const { x, y, turn } = spot(chance, 165)
      return `<path d="M${x - 60},${y} q30,${chance(-60, 60)} 60,0 t60,0" fill="none" stroke="${pick(chance, ['#f3d9a0', '#e8c684', '#f7e4b8'])}" stroke-width="11" stroke-linecap="round" transform="rotate(${turn} ${x} ${y})"/>`
    })}
    ${many(11, () => {
      const { x, y, turn } = spot(chance, 160)
      return `<g transform="rotate(${turn} ${x} ${y})"><rect x="${x - 46}" y="${y - 20}" width="92" height="42" rx="17" fill="#4a2347"/><rect x="${x - 38}" y="${y - 14}" width="76" height="28" rx="12" fill="#d7b277"/></g>`
    })}
    ${many(46, () => {
      const { x, y } = spot(chance, 190)
      return `<circle cx="${x}" cy="${y}" r="8" fill="none" stroke="${pick(chance, ['#7ab04c', '#a5cd6e'])}" stroke-width="6"/>`
    })}
    <path d="M690,40 L910,600 M730,30 L940,590" stroke="#c79355" stroke-width="15" stroke-linecap="round"/>`,
  })

/**
 * Beans lie at most 225 from the centre and are 21 long to each side, so they end at 246, just
 * inside the sauce of 250. The leaves come after the cream and keep to the inner 120.
 */
export const dishChilli: Drawing = (chance) =>
  served({
    table: ['#d9b26a', '#b98a41'],
    plate: '#c4492f',
    food: `${glow('sauce', '#9c3217', '#6d1d0d')}<circle cx="480" cy="360" r="250" fill="url(#sauce)"/>
    ${many(90, () => {
      const { x, y, turn } = spot(chance, 225)
      return `<ellipse cx="${x}" cy="${y}" rx="21" ry="12" fill="${pick(chance, ['#2c1512', '#5a1f18', '#e4c25a', '#7b2a1c'])}" transform="rotate(${turn} ${x} ${y})"/>`
    })}
    <path d="M390,330 q70,-80 150,-20 t30,110 q-90,50 -150,0 t-30,-90z" fill="#fffaf1"/>
    ${many(26, () => {
      const { x, y, turn } = spot(chance, 120)
      return `<path d="M${x},${y} q10,-18 20,0 q-10,18 -20,0z" fill="#5c9640" transform="rotate(${turn} ${x} ${y})"/>`
    })}`,
  })

/**
 * `size` is the radius and `skin` is picked once, so the five lobes match their tomato. The pale
 * disc covers 0.84 of the radius and leaves a darker rim: at size 50 it ends at 42.
 */
export const dishTomatoes: Drawing = (chance) =>
  served({
    table: ['#e9e4da', '#cfc6b6'],
    plate: '#dfeaf0',
    food: `${many(24, () => {
      const { x, y } = spot(chance, 190)
      const size = chance(44, 78)
      const skin = pick(chance, ['#d8402f', '#ee7b2d', '#f2b632', '#8f2c2a'])
      return `<circle cx="${x}" cy="${y}" r="${size}" fill="${skin}"/><circle cx="${x}" cy="${y}" r="${size * 0.84}" fill="#fff" opacity=".25"/>
        ${many(5, (n) => `<ellipse cx="${x}" cy="${y - size * 0.46}" rx="${size * 0.2}" ry="${size * 0.26}" fill="${skin}" transform="rotate(${n * 72} ${x} ${y})"/>`)}`
    })}
    ${many(13, () => {
      const { x, y, turn } = spot(chance, 200)
      return `<path d="M${x - 34},${y} q34,-38 68,0 q-34,38 -68,0z M${x - 30},${y} h60" fill="#3f7d3a" stroke="#2c5a2a" stroke-width="2" transform="rotate(${turn} ${x} ${y})"/>`
    })}`,
  })

/**
 * The slats shorten by 22 at both ends for each step from the middle one, to follow the round
 * dish: slat 4 runs from 150 to 570, slat 0 from 238 to 482. Dumpling 0 takes the centre and the
 * other eight form a ring, 0.785 being about an eighth of a turn. The folds rise towards the
 * middle one in the same way.
 */
export const dishDumplings: Drawing = (chance) =>
  served({
    table: ['#3f5a4e', '#2a3f36'],
    plate: '#c79a5e',
    food: `${many(9, (n) => `<path d="M${235 + n * 61},${150 + Math.abs(4 - n) * 22} V${570 - Math.abs(4 - n) * 22}" stroke="#9b7038" stroke-width="5"/>`)}
    ${many(9, (n) => {
      const [x, y] =
        n === 0 ? [480, 360] : [480 + Math.cos(n * 0.785) * 160, 360 + Math.sin(n * 0.785) * 160]
      return `<g transform="translate(${x} ${y}) rotate(${chance(-30, 30)})" filter="url(#shadow)"><path d="M-66,18 Q-60,-42 0,-46 T66,18 Q0,52 -66,18Z" fill="#f7ecd6"/>
        ${many(7, (fold) => `<path d="M${-48 + fold * 16},${-18 - (3 - Math.abs(3 - fold)) * 8} q8,14 2,26" stroke="#d3bf98" stroke-width="4" fill="none"/>`)}</g>`
    })}
    <circle cx="480" cy="360" r="70" fill="#fff" opacity=".82"/><path d="M460,322 L520,360 L460,398Z" fill="#2a3f36"/>`,
  })

/**
 * The strokes all start near y 180 and are 360 long, so the clip circle has to trim them at the
 * sides. At x 250 only the part between about 291 and 429 is left.
 */
export const dishPie: Drawing = (chance) =>
  served({
    table: ['#8fa8b8', '#6b8597'],
    plate: '#e8e2d4',
    food: `${glow('mash', '#f7dc98', '#c98a39')}<circle cx="480" cy="360" r="246" fill="url(#mash)"/>
    <clipPath id="dish"><circle cx="480" cy="360" r="240"/></clipPath>
    <g clip-path="url(#dish)">${many(30, (n) => `<path d="M${250 + n * 16},${180 + chance(0, 20)} q${chance(-16, 16)},180 0,360" stroke="${n % 2 ? '#b9742b' : '#fbe9bb'}" stroke-width="7" fill="none" opacity=".55"/>`)}</g>
    ${many(40, () => {
      const { x, y } = spot(chance, 200)
      return `<circle cx="${x}" cy="${y}" r="${chance(3, 7)}" fill="#5f8a3e"/>`
    })}`,
  })

/** Printed text that the server can recognize. */
export const crumbleCard: Drawing = (chance) => {
  const left = ['Ingredients', '6 apples', '150 g flour', '100 g cold butter', '80 g sugar']
  // SVG text doesn't wrap, so the second step is broken into two entries by hand.
  const right = [
    'Method',
    '1. Slice the apples into a dish.',
    '2. Rub flour, butter and sugar',
    'into crumbs.',
    '3. Bake for 40 minutes at 190 °C.',
  ]
  // The empty string keeps a free row between the two parts. Rows are 45 apart, which puts
  // `Method` at y 458 and the last of the eleven at 638, above the card's lower edge at 694.
  const lines = [...left, '', ...right]
  // The pattern sets a line in bold if it is a single word with a capital first letter, here
  // `Ingredients` and `Method`. A heading of two words would stay normal.
  return `${gradient('board', ['#6e8474', '#51665a'])}${SHADOW}<rect width="960" height="720" fill="url(#board)"/>
  ${many(14, () => `<circle cx="${chance(0, 960)}" cy="${chance(0, 720)}" r="${chance(2, 5)}" fill="#fff" opacity=".25"/>`)}
  <g filter="url(#shadow)"><rect x="130" y="26" width="700" height="668" rx="10" fill="#fffdf7"/></g>
  <path d="M170,140 H790" stroke="#c8574b" stroke-width="3"/>
  <g font-family="DejaVu Sans" fill="#1c1c1c"><text x="170" y="88" font-size="40" font-weight="bold">Apple crumble</text>
    <text x="170" y="126" font-size="22">Serves 6</text>
    ${lines.map((line, n) => `<text x="170" y="${188 + n * 45}" font-size="27" font-weight="${/^[A-Z]\w+$/.test(line) ? 'bold' : 'normal'}">${line}</text>`).join('')}</g>`
}
