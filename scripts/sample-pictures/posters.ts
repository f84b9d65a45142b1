/*
 * Draws ten upright posters as strings of SVG elements, mostly an illustration with its wording
 * placed on top. The pictures are built like the other samples, with gradients first, then shapes
 * from back to front, repeated through many and varied through chance where a poster takes it. All
 * wording goes through lettering, which receives a list of lines, a position, a size and a fill,
 * plus a font and extra attributes where a poster wants them. Centred texts use x 240, the middle
 * of the frame, together with a middle anchor; one without the other would shift them.
 */
import { lettering } from './covers'
import { type Drawing, glow, gradient, many, pick, SOFT } from './drawing'

// Film and series posters, in a frame of 480 by 720.

const NARROW = 'Nimbus Sans Narrow, DejaVu Sans Condensed'
/**
 * Raw SVG attributes passed to lettering as more. Texts that should be centred but not bold spell
 * out the anchor themselves.
 */
const BOLD_MIDDLE = 'text-anchor="middle" font-weight="700"'

/**
 * The order makes the animal readable: body and ears first, then 150 dots of moss, then muzzle and
 * eyes, which the dots would otherwise cover. The dark ground follows and hides the flat lower
 * edge of the body at y 640.
 */
export const posterMossBear: Drawing = (chance) => `
  ${gradient('wood', ['#f6e7b4', '#a9c98a', '#3f7350'])}
  <rect width="480" height="720" fill="url(#wood)"/>
  ${many(9, (n) => `<rect x="${n * 58 - 14}" y="0" width="${chance(14, 30)}" height="600" fill="#5e4a37" opacity="${chance(0.25, 0.6)}"/>`)}
  <path d="M84,640 Q70,360 240,336 Q410,360 396,640Z" fill="#4f7d3e"/><circle cx="166" cy="356" r="38" fill="#4f7d3e"/><circle cx="314" cy="356" r="38" fill="#4f7d3e"/>
  ${many(150, () => `<circle cx="${chance(110, 370)}" cy="${chance(360, 630)}" r="${chance(4, 12)}" fill="${pick(chance, ['#6b9a4d', '#86b25c', '#41692f'])}"/>`)}
  <ellipse cx="240" cy="452" rx="50" ry="36" fill="#dfe3b0"/><ellipse cx="240" cy="440" rx="15" ry="11" fill="#26331f"/>
  <circle cx="190" cy="412" r="9" fill="#26331f"/><circle cx="290" cy="412" r="9" fill="#26331f"/><path d="M240,450 v12 q-14,12 -24,2 M240,462 q14,12 24,2" stroke="#26331f" stroke-width="4" fill="none"/>
  <path d="M0,620 q120,-34 240,0 t240,0 V720 H0Z" fill="#2c5139"/>
  <g fill="#c5392f"><path d="M112,650 v-34 l14,-16 14,16 v34z"/></g><circle cx="126" cy="592" r="11" fill="#f3d3b3"/>
  ${lettering(['The Moss Bear'], { x: 240, y: 100, size: 52, fill: '#2c5139', more: BOLD_MIDDLE })}`

/**
 * Each round draws one cable from both towers down to the deck at y 430, and 480 - n * 26 mirrors
 * the second around the middle: n = 2 ends at 52 and 428. The title adds letter spacing to the
 * shared attributes, so the space between the two parts is needed.
 */
export const posterStrait: Drawing = () => `
  ${gradient('fog', ['#7f9298', '#3a4c55', '#141d22'])}${SOFT}
  <rect width="480" height="720" fill="url(#fog)"/>
  <path d="M0,430 H480" stroke="#0e1417" stroke-width="14"/><path d="M150,430 V170 M330,430 V170" stroke="#0e1417" stroke-width="13"/>
  ${many(12, (n) => `<path d="M150,182 L${n * 26},430 M330,182 L${480 - n * 26},430" stroke="#0e1417" stroke-width="2"/>`)}
  <rect y="440" width="480" height="280" fill="#10181c"/>
  <ellipse cx="240" cy="520" rx="170" ry="26" fill="#e0523c" opacity=".5" filter="url(#soft)"/><path d="M204,430 h72 l-8,-16 h-56z" fill="#e0523c"/>
  ${lettering(['THE STRAIT'], { x: 240, y: 630, size: 58, fill: '#eef2f2', font: NARROW, more: `${BOLD_MIDDLE} letter-spacing="8"` })}
  ${lettering(['Somebody closed the bridge from both sides'], { x: 240, y: 672, size: 19, fill: '#a9b8bc', font: NARROW, more: 'text-anchor="middle"' })}`

/**
 * Objects are drawn upwards from y, the top edge of their shelf, so they stand on it whatever the
 * shelf. The tallest reaches 66 up, while the board above ends 94 up. The colour is picked before
 * the shape, and all four shapes are built with it although only one is used. With steps of 70,
 * the sixth object starts at 394 and ends by 444, inside the board's end at 456.
 */
export const posterLostProperty: Drawing = (chance) => `
  <rect width="480" height="720" fill="#f4d35e"/>
  ${many(4, (shelf) => {
    const y = 330 + shelf * 106
    return `<rect x="24" y="${y}" width="432" height="12" fill="#7a4a2a"/>${many(6, (n) => {
      const x = 44 + n * 70
      const fill = pick(chance, ['#d1495b', '#00798c', '#edae49', '#30638e', '#f7f3e8'])
      const things = [
        `<rect x="${x}" y="${y - 46}" width="50" height="46" rx="6" fill="${fill}"/><path d="M${x + 14},${y - 46} q11,-20 22,0" stroke="#3a2a1d" stroke-width="5" fill="none"/>`,
        `<path d="M${x},${y} q25,-70 50,0z" fill="${fill}"/><circle cx="${x + 25}" cy="${y - 38}" r="7" fill="#3a2a1d"/>`,
        `<path d="M${x + 25},${y} V${y - 66}" stroke="#3a2a1d" stroke-width="5"/><path d="M${x + 6},${y - 30} q19,-46 38,0z" fill="${fill}"/>`,
        `<circle cx="${x + 25}" cy="${y - 24}" r="24" fill="${fill}"/><circle cx="${x + 25}" cy="${y - 24}" r="9" fill="#3a2a1d"/>`,
      ]
      return pick(chance, things)
    })}`
  })}
  ${lettering(['The Lost', 'Property', 'Office'], { x: 34, y: 92, size: 68, fill: '#3a2a1d', font: 'DejaVu Sans', more: 'font-weight="700"' })}`

export const posterField: Drawing = (chance) => `
  <rect width="480" height="720" fill="#efe6d2"/><rect y="300" width="480" height="420" fill="#c79a45"/>
  ${many(26, (n) => `<path d="M${240 + (n - 13) * 8},300 L${240 + (n - 13) * 70},720" stroke="#9c7330" stroke-width="4"/>`)}
  <path d="M226,300 v-70 q14,-26 28,0 v70z" fill="#3b2b25"/><circle cx="240" cy="206" r="17" fill="#3b2b25"/><path d="M254,240 l40,34" stroke="#3b2b25" stroke-width="8"/>
  ${many(20, () => `<circle cx="${chance(20, 460)}" cy="${chance(330, 700)}" r="${chance(4, 11)}" fill="#7d4c2a"/>`)}
  ${lettering(['what the field kept'], { x: 240, y: 96, size: 44, fill: '#3b2b25', more: 'text-anchor="middle" font-style="italic"' })}
  ${lettering(['A FILM BY ANA BELLWEATHER'], { x: 240, y: 134, size: 19, fill: '#7d4c2a', font: NARROW, more: 'text-anchor="middle" letter-spacing="3"' })}`

/**
 * The vertical at x 240 divides background, roof and house alike, so the halves have to move
 * together. The rain strokes stay in the left half: four columns from x 20 to 176, in three rows,
 * each slanting 8 to the left.
 */
export const posterWeatherHouse: Drawing = () => `
  <rect width="480" height="720" fill="#e8e4d8"/><path d="M0,0 H240 V720 H0Z" fill="#7fb5c9"/>
  <path d="M96,560 V300 L240,176 L384,300 V560Z" fill="#fbf7ec" stroke="#23333b" stroke-width="8"/>
  <path d="M240,176 V560" stroke="#23333b" stroke-width="5"/><path d="M128,560 V400 q34,-46 68,0 V560Z M284,560 V400 q34,-46 68,0 V560Z" fill="#23333b"/>
  <g><path d="M146,556 l10,-74 h16 l10,74z" fill="#2f66a8"/><circle cx="164" cy="466" r="13" fill="#f0c7a2"/><path d="M132,448 q32,-46 64,0z" fill="#d6402f"/></g>
  <g><path d="M300,556 l10,-74 h16 l10,74z" fill="#f0b429"/><circle cx="318" cy="466" r="13" fill="#f0c7a2"/><path d="M296,458 h44 l-8,-12 h-28z" fill="#fff3c4"/></g>
  ${many(12, (n) => `<path d="M${20 + (n % 4) * 52},${60 + Math.floor(n / 4) * 46} l-8,26" stroke="#fbf7ec" stroke-width="6" stroke-linecap="round"/>`)}
  <circle cx="372" cy="110" r="44" fill="#f0b429"/>
  ${lettering(['the weather house'], { x: 240, y: 640, size: 42, fill: '#23333b', font: 'DejaVu Sans Condensed', more: BOLD_MIDDLE })}
  ${lettering(['un film de Lucien Abadie'], { x: 240, y: 680, size: 21, fill: '#23333b', more: 'text-anchor="middle"' })}`

/**
 * The minus sign stands in the text before the chosen height, so both bounds must stay positive or
 * the path would contain two signs. Blocks are at most 64 wide at steps of 70, which keeps a gap
 * between them. The ground starts at 466 and covers their feet at 470. Only the middle window, n =
 * 2, is lit.
 */
export const posterRoute: Drawing = (chance) => `
  ${gradient('dusk', ['#22304f', '#7c4a6b', '#e98f5f', '#f6c987'])}
  <rect width="480" height="720" fill="url(#dusk)"/>
  ${many(8, (n) => `<path d="M${n * 70 - 30},470 v-${chance(20, 90)} h${chance(40, 64)} V470z" fill="#1b1c2c"/>`)}
  <rect y="466" width="480" height="254" fill="#1b1c2c"/><path d="M0,620 H480" stroke="#f6c987" stroke-width="5" stroke-dasharray="46 30"/>
  <rect x="86" y="480" width="300" height="112" rx="18" fill="#d9e3e6"/>${many(5, (n) => `<rect x="${104 + n * 54}" y="498" width="42" height="40" rx="4" fill="${n === 2 ? '#f6c95c' : '#3b4d63'}"/>`)}
  <rect x="86" y="552" width="300" height="14" fill="#c23b3b"/><circle cx="150" cy="594" r="22" fill="#0d0e16"/><circle cx="322" cy="594" r="22" fill="#0d0e16"/>
  ${lettering(['Route 14'], { x: 240, y: 170, size: 88, fill: '#fbeedb', font: NARROW, more: BOLD_MIDDLE })}
  ${lettering(['He drives. They talk.'], { x: 240, y: 212, size: 24, fill: '#fbeedb', more: 'text-anchor="middle" font-style="italic"' })}`

/**
 * Odd and even strands bend in opposite directions, so neighbours do not run parallel. The closing
 * t segment mirrors the previous control point, which makes each strand swing back smoothly
 * without a corner.
 */
export const posterNoodle: Drawing = () => `
  <rect width="480" height="720" fill="#d7322a"/><circle cx="240" cy="330" r="196" fill="#f7e9cf"/>
  <path d="M84,372 H396 Q384,540 240,544 Q96,540 84,372Z" fill="#1d1a18"/><path d="M96,404 H384" stroke="#d7322a" stroke-width="10" stroke-dasharray="26 14"/>
  ${many(9, (n) => `<path d="M${128 + n * 28},376 q${n % 2 ? 16 : -16},-60 ${n % 2 ? -8 : 8},-120 t0,-70" stroke="#e9b64d" stroke-width="9" fill="none"/>`)}
  <path d="M420,120 L214,262 M446,146 L226,284" stroke="#5a2c17" stroke-width="12" stroke-linecap="round"/>
  <circle cx="180" cy="366" r="26" fill="#fff"/><circle cx="180" cy="366" r="14" fill="#f2a93b"/>
  ${lettering(['NOODLE', 'STREET'], { x: 240, y: 616, size: 72, fill: '#f7e9cf', font: 'DejaVu Sans Condensed', more: BOLD_MIDDLE })}`

/**
 * The index gives column, row and colour, so the count of nine must match the colour list; a tenth
 * umbrella would find no colour. Each tilts around its own x,y. The four scallops of 31 add up to
 * 124, the full width of the canopy, so the outline closes exactly.
 */
export const posterUmbrellas: Drawing = (chance) => `
  <rect width="480" height="720" fill="#cfe0e8"/>
  ${many(9, (n) => {
    const [x, y] = [96 + (n % 3) * 144, 250 + Math.floor(n / 3) * 142]
    const fill = [
      '#e4572e',
      '#f3a712',
      '#29335c',
      '#669bbc',
      '#db2b39',
      '#76b041',
      '#a23b72',
      '#f6ae2d',
      '#2f4858',
    ][n]
    return `<g transform="rotate(${chance(-14, 14)} ${x} ${y})"><path d="M${x - 62},${y} A62,62 0 0 1 ${x + 62},${y} q-15,-14 -31,0 q-15,-14 -31,0 q-15,-14 -31,0 q-15,-14 -31,0Z" fill="${fill}"/>
      <path d="M${x},${y - 6} v52 q0,14 14,12" stroke="#29335c" stroke-width="6" fill="none" stroke-linecap="round"/></g>`
  })}
  ${lettering(['Nine Umbrellas'], { x: 240, y: 108, size: 58, fill: '#29335c', more: 'text-anchor="middle" font-style="italic"' })}
  ${lettering(['and one dry evening'], { x: 240, y: 148, size: 24, fill: '#29335c', more: 'text-anchor="middle"' })}`

/**
 * Forty ripples at steps of 8 fill the 320 units of water from y 408 down to the lower edge. The
 * boat comes after them and after the moon, so its hull hides the ripples and its mast stands out
 * against the disc.
 */
export const posterLowWater: Drawing = (chance) => `
  ${glow('moon', '#f4f0dc', '#b9b49a')}
  <rect width="480" height="720" fill="#3c4a3f"/><circle cx="240" cy="250" r="150" fill="url(#moon)"/>
  <rect y="400" width="480" height="320" fill="#8d9379"/>
  ${many(40, (n) => `<path d="M${chance(-30, 300)},${408 + n * 8} h${chance(60, 260)}" stroke="${pick(chance, ['#5c6652', '#c9c7a7'])}" stroke-width="3"/>`)}
  <path d="M150,470 q90,40 190,-6 l-24,44 q-70,22 -140,0z" fill="#20271f"/><path d="M244,482 V340" stroke="#20271f" stroke-width="8"/>
  ${lettering(['LOW WATER'], { x: 240, y: 640, size: 62, fill: '#20271f', more: 'text-anchor="middle" letter-spacing="6"' })}`
