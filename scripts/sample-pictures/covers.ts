/*
 * Builds book covers as strings of SVG shapes, without the `svg` element around them. Later shapes
 * paint over earlier ones, so each drawing goes from background to foreground and ends with its
 * lettering. Random values come from the `chance` handed in, and the templates call it from left
 * to right. Adding, removing or moving one call therefore changes every random value after it,
 * also in a later picture that gets the same generator. Gradients are defined inside the drawing
 * and found by id, so an id has to be unique within a picture.
 */
import { type Drawing, gradient, many, pick, SOFT } from './drawing'

// Book covers, in a frame of 480 by 720.

type Lettering = { x: number; y: number; size: number; fill: string; font?: string; more?: string }

/**
 * A list for `font-family`: the second font is used where the first isn't installed. It ends up
 * inside a double-quoted attribute, so it must not contain double quotes.
 */
const SERIF = 'C059, DejaVu Serif'
const NARROW = 'Nimbus Sans Narrow, DejaVu Sans Condensed'

/**
 * Sets one `text` element per line, as SVG doesn't break lines by itself. `y` is the baseline of
 * the first line, and each further one sits 1.06 times the font size lower: with `y` 92 and `size`
 * 62 the baselines are 92, 157.72 and 223.44. `more` takes raw attributes, and the lines are
 * inserted unescaped, so an ampersand must come in as `&amp;`.
 */
export function lettering(lines: string[], { x, y, size, fill, font, more }: Lettering): string {
  return lines
    .map(
      (line, index) => `<text x="${x}" y="${y + index * size * 1.06}" font-size="${size}"
        font-family="${font ?? SERIF}" fill="${fill}" ${more ?? ''}>${line}</text>`,
    )
    .join('')
}

/**
 * Makes `x` the centre of a line instead of its start, which is why the lines that use it pass
 * 240, half the width of the frame.
 */
const MIDDLE = 'text-anchor="middle"'
const SPACED = 'letter-spacing="3"'

/**
 * The 34 strokes on the sea are 8 apart, from y 434 to 698, and thicken from 2 to 4.75 towards the
 * viewer. They may start 40 left of the frame, so that the left edge doesn't look bare. Each takes
 * three random numbers: start, length and colour.
 */
export const coverIsland: Drawing = (chance) => `
  ${gradient('sky', ['#f4d9b8', '#f0b694', '#c98a8a'])}
  <rect width="480" height="720" fill="url(#sky)"/><circle cx="330" cy="300" r="62" fill="#fbeed6"/>
  <path d="M90,420 Q170,330 240,372 T400,420Z" fill="#2f4a52"/><path d="M206,372 V300 h20 V372z" fill="#f7f1e6"/><path d="M202,300 h28 l-6,-18 h-16z" fill="#b8402f"/>
  <rect y="420" width="480" height="300" fill="#3f6f7c"/>
  ${many(34, (n) => `<path d="M${chance(-40, 440)},${434 + n * 8} h${chance(30, 130)}" stroke="${pick(chance, ['#f4d9b8', '#29505c', '#7fa6a8'])}" stroke-width="${2 + n / 12}" opacity=".7"/>`)}
  ${lettering(['The', 'Island', 'Year'], { x: 40, y: 92, size: 62, fill: '#2f4a52' })}
  ${lettering(['MAREN HOLT'], { x: 40, y: 680, size: 24, fill: '#fbeed6', font: NARROW, more: SPACED })}`

/**
 * The moon is a crescent because a second circle in the background colour covers part of the
 * first, so both blues must change together. The lines on the salt lie at 436 plus 2.2 times `n`
 * squared: 436, 438.2, 444.8 and at last 702.2. The growing gaps give the plain its depth. The
 * five short strokes stand on the horizon at y 430.
 */
export const coverSalt: Drawing = (chance) => `
  <rect width="480" height="720" fill="#16233f"/>
  ${many(90, () => `<circle cx="${chance(0, 480)}" cy="${chance(0, 330)}" r="${chance(0.6, 2.2)}" fill="#e9edf5"/>`)}
  <circle cx="120" cy="150" r="44" fill="#e6c9a0"/><circle cx="138" cy="140" r="42" fill="#16233f"/>
  <path d="M0,430 H480 V720 H0Z" fill="#e9e2d4"/><path d="M240,430 L130,720 H350Z" fill="#c8492f"/>
  ${many(12, (n) => `<path d="M0,${436 + n * n * 2.2} H480" stroke="#c9bfa9" stroke-width="${1 + n / 5}"/>`)}
  ${many(5, (n) => `<path d="M${196 + n * 22},430 v-${chance(14, 22)}" stroke="#f2ead8" stroke-width="7" stroke-linecap="round"/>`)}
  ${lettering(['THE SALT ROAD'], { x: 240, y: 280, size: 54, fill: '#f2ead8', font: NARROW, more: `${MIDDLE} font-weight="700"` })}
  ${lettering(['Imke Varga'], { x: 240, y: 320, size: 25, fill: '#e6c9a0', more: `${MIDDLE} font-style="italic"` })}`

/**
 * One fish is drawn around the origin and placed three times. `scale` stands after `translate`, so
 * it enlarges the fish but not its position: the first has its nose at 150 - 92 * 1.15 = 44.2. In
 * the other order the position would be scaled too. Only the bubbles are random.
 */
export const coverFish: Drawing = (chance) => `
  <rect width="480" height="720" fill="#0f6f86"/><path d="M0,560 q120,-50 240,0 t240,0 V720 H0Z" fill="#0a4c60"/>
  ${[
    [150, 300, '#f6b73c', 1.15],
    [330, 410, '#ef6f4c', 0.9],
    [170, 520, '#f4e6c8', 0.8],
  ]
    .map(
      ([x, y, fill, scale]) => `<g transform="translate(${x} ${y}) scale(${scale})">
      <path d="M-92,0 Q-30,-66 60,0 Q-30,66 -92,0Z M48,0 L110,-42 V42Z" fill="${fill}"/>
      <path d="M-62,-4 q9,9 18,0" stroke="#0a3947" stroke-width="5" fill="none" stroke-linecap="round"/>
      <path d="M-20,-34 q18,34 0,68 M4,-26 q14,26 0,52" stroke="#0a3947" stroke-width="4" fill="none" opacity=".35"/></g>`,
    )
    .join('')}
  ${many(16, () => `<circle cx="${chance(20, 460)}" cy="${chance(210, 660)}" r="${chance(3, 11)}" fill="none" stroke="#bfe6e6" stroke-width="2.5" opacity=".8"/>`)}
  ${lettering(['How Fish', 'Sleep'], { x: 240, y: 104, size: 74, fill: '#fff8e6', font: 'DejaVu Sans', more: `${MIDDLE} font-weight="700"` })}
  ${lettering(['Bo Tanaka-Lund'], { x: 240, y: 690, size: 22, fill: '#bfe6e6', font: 'DejaVu Sans', more: MIDDLE })}`

/**
 * Uses no random numbers. The nine windows fill a grid of three by three, with `n % 3` as column
 * and the whole part of `n / 3` as row, so window 5 is at x 292, y 404. `n % 4 === 1` lights
 * windows 1 and 5. The radius 26 is half the window's width, which rounds its ends fully.
 */
export const coverHotel: Drawing = () => `
  <rect width="480" height="720" fill="#f3c9c4"/><rect y="610" width="480" height="110" fill="#8fb08c"/>
  <path d="M110,610 V300 H370 V610Z" fill="#fff7ea"/><path d="M92,304 L240,196 L388,304Z" fill="#c0453a"/>
  ${many(9, (n) => {
    const [x, y] = [136 + (n % 3) * 78, 326 + Math.floor(n / 3) * 78]
    return `<rect x="${x}" y="${y}" width="52" height="56" rx="26" fill="${n % 4 === 1 ? '#f6d26b' : '#4f7f95'}"/><path d="M${x - 4},${y + 58} h60" stroke="#c0453a" stroke-width="6"/>`
  })}
  <rect x="216" y="564" width="48" height="46" fill="#7a4a35"/>
  <g fill="#fff" stroke="#3d3a3a" stroke-width="4"><path d="M380,600 q-14,-70 28,-86 q34,-10 30,36 q-2,40 -28,50z"/><circle cx="404" cy="496" r="20"/></g>
  <path d="M388,494 L322,514 Q350,532 396,510Z" fill="#f2a03d"/><circle cx="406" cy="492" r="3.5" fill="#3d3a3a"/><path d="M398,600 v22 M416,600 v22" stroke="#f2a03d" stroke-width="6"/>
  ${lettering(['Mr Pelikan’s', 'Very Small', 'Hotel'], { x: 240, y: 62, size: 46, fill: '#7d2b25', more: `${MIDDLE} font-weight="700"` })}
  ${lettering(['ODILE MARSH'], { x: 240, y: 690, size: 22, fill: '#fff7ea', font: NARROW, more: `${MIDDLE} ${SPACED}` })}`

/**
 * The control point of a blade is straight above its root, so the blade leaves the ground upright
 * and bends by `lean` only near the tip. In the ears, position is drawn once outside the inner
 * `many`, or the five grains would scatter instead of stacking in steps of 9. The blades end at y
 * 290 or lower, clear of the lettering.
 */
export const coverGrass: Drawing = (chance) => `
  <rect width="480" height="720" fill="#eee8d3"/>
  ${many(74, () => {
    const [x, top, lean] = [chance(0, 480), chance(290, 480), chance(-50, 50)]
    return `<path d="M${x},720 Q${x},${top + 150} ${x + lean},${top}" fill="none" stroke="${pick(chance, ['#3d5a34', '#6c8745', '#93a35a', '#27402c'])}" stroke-width="${chance(2, 7)}"/>`
  })}
  ${many(16, () => {
    const [x, y] = [chance(30, 450), chance(330, 450)]
    return many(5, (n) => `<ellipse cx="${x}" cy="${y - n * 9}" rx="5" ry="8" fill="#b98b3a"/>`)
  })}
  ${lettering(['Grass', 'That', 'Remembers'], { x: 38, y: 88, size: 66, fill: '#27402c', more: 'font-style="italic"' })}
  ${lettering(['Ruth Calloway'], { x: 40, y: 264, size: 26, fill: '#6c8745' })}`

/**
 * `height` is kept in a constant because the roof, the wall and the windows all depend on it. A
 * house of height 200 has its roof at y 520 and five rows of windows, from 542 to 670. The houses
 * are 36 wide and 38 apart, which leaves narrow gaps. The drops are drawn before the white panel,
 * so none crosses the title.
 */
export const coverRain: Drawing = (chance) => `
  <rect width="480" height="720" fill="#d9dde0"/>
  ${many(13, (n) => {
    const height = chance(130, 400)
    return `<rect x="${n * 38 - 6}" y="${720 - height}" width="36" height="${height}" fill="${pick(chance, ['#5b6f80', '#41525f', '#8497a3', '#e0b13c'])}"/>
      ${many(Math.floor(height / 34), (w) => `<path d="M${n * 38 + 6},${742 - height + w * 32} h12" stroke="#d9dde0" stroke-width="9" opacity=".8"/>`)}`
  })}
  ${many(70, () => {
    const [x, y] = [chance(0, 520), chance(180, 700)]
    return `<path d="M${x},${y} l-9,36" stroke="#fff" stroke-width="2.4" opacity=".75"/>`
  })}
  <rect x="34" y="40" width="412" height="160" fill="#f7f7f4"/>
  ${lettering(['Cities of Rain'], { x: 240, y: 118, size: 54, fill: '#2b3943', more: MIDDLE })}
  ${lettering(['TEO ALMIRANTE'], { x: 240, y: 168, size: 24, fill: '#b5872a', font: NARROW, more: `${MIDDLE} ${SPACED}` })}`

/**
 * Each mark is drawn at twelve o'clock and turned by 30 degrees times `n` around the centre of the
 * face, with marks 0, 3, 6 and 9 longer and thicker. The ends of the red shape's arc are 392
 * apart, twice its radius, so it is exactly half a circle and runs out below the frame.
 */
export const coverClock: Drawing = () => `
  <rect width="480" height="720" fill="#101417"/><circle cx="240" cy="430" r="196" fill="#ece7da"/>
  ${many(12, (n) => `<path d="M240,252 v${n % 3 === 0 ? 34 : 18}" stroke="#101417" stroke-width="${n % 3 === 0 ? 9 : 4}" transform="rotate(${n * 30} 240 430)"/>`)}
  <path d="M240,430 L240,300 M240,430 L170,470" stroke="#101417" stroke-width="10" stroke-linecap="round"/>
  <path d="M44,560 L130,430 L180,500 L250,390 L330,520 L370,470 L436,560 A196,196 0 0 1 44,560Z" fill="#9d1c25"/><path d="M250,390 l-28,46 22,-6 14,14 20,-10z" fill="#ece7da"/>
  ${lettering(['THE', 'CLOCKMAKER’S', 'WINTER'], { x: 240, y: 68, size: 54, fill: '#ece7da', font: NARROW, more: `${MIDDLE} font-weight="700"` })}
  ${lettering(['Edda Rosenkrantz'], { x: 240, y: 690, size: 25, fill: '#ece7da', more: MIDDLE })}`

/**
 * `t` mirrors the previous control point, so a wave swings up and down in turn from a single given
 * bend. From the first wave to the ninth the width grows from 3 to 19.8 and the opacity from 0.35
 * to 0.91. The opacity of the cloud is the only random value.
 */
export const coverWeather: Drawing = (chance) => `
  <rect width="480" height="720" fill="#f6f2ea"/>
  ${many(9, (n) => `<path d="M-20,${300 + n * 34} q65,${-30 - n * 4} 130,0 t130,0 t130,0 t130,0" fill="none" stroke="#2c5aa0" stroke-width="${3 + n * 2.1}" opacity="${0.35 + n * 0.07}"/>`)}
  <path d="M330,208 q-6,-46 42,-46 q20,-40 60,-12 q40,4 28,58z" fill="#2c5aa0" opacity="${chance(0.85, 0.9)}"/>
  ${lettering(['small words', 'for big', 'weather'], { x: 40, y: 92, size: 48, fill: '#1d2c44', font: 'Nimbus Mono PS' })}
  ${lettering(['poems by Signe Aaltonen', '&amp; Kofi Mensah-Reed'], { x: 40, y: 660, size: 21, fill: '#1d2c44', font: 'Nimbus Mono PS' })}`

/**
 * The lane lines are 96 apart, so the first and last start on the edges of the frame. A leaf is
 * turned around its own left tip, the point `x`, `y`. The panel comes after the leaves and keeps
 * the title readable, with baselines from 316 to 443.2 inside its 250 to 464.
 */
export const coverNovember: Drawing = (chance) => `
  ${gradient('pool', ['#4e8f93', '#2d6670', '#173f4b'])}${SOFT}
  <rect width="480" height="720" fill="url(#pool)"/>
  ${many(6, (n) => `<path d="M${n * 96},0 q${chance(-26, 26)},360 0,720" stroke="#e7d9b6" stroke-width="5" fill="none" opacity=".5"/>`)}
  ${many(44, () => {
    const [x, y] = [chance(0, 480), chance(0, 640)]
    return `<path d="M${x},${y} q14,-20 28,0 q-14,20 -28,0z" fill="${pick(chance, ['#d9782c', '#e8b04a', '#9e4224'])}" transform="rotate(${chance(0, 360)} ${x} ${y})"/>`
  })}
  <rect x="44" y="250" width="392" height="214" fill="#f3ead6"/>
  ${lettering(['Nobody', 'Swims in', 'November'], { x: 66, y: 316, size: 60, fill: '#173f4b' })}
  ${lettering(['FREJA STOLTZ · A NOVEL'], { x: 240, y: 690, size: 22, fill: '#f3ead6', font: NARROW, more: `${MIDDLE} ${SPACED}` })}`

/**
 * Twelve loaves in three columns and four rows, each 100 by 64. Steps of 128 and 92 leave a gap of
 * 28 both ways. Only the colour is random.
 */
export const coverBread: Drawing = (chance) => `
  <rect width="480" height="720" fill="#c4562d"/><rect x="26" y="26" width="428" height="668" fill="none" stroke="#f5e4c4" stroke-width="4"/>
  ${many(12, (n) => {
    const [x, y] = [112 + (n % 3) * 128, 300 + Math.floor(n / 3) * 92]
    const fill = pick(chance, ['#e9b872', '#8a4a22', '#f1cf95', '#a9652f'])
    return `<ellipse cx="${x}" cy="${y}" rx="50" ry="32" fill="${fill}"/><path d="M${x - 26},${y - 10} l12,18 M${x - 6},${y - 14} l12,22 M${x + 16},${y - 12} l10,18" stroke="#f8ecd6" stroke-width="4" opacity=".7"/>`
  })}
  ${lettering(['The Bread Book', 'of Hallow Street'], { x: 240, y: 106, size: 46, fill: '#f5e4c4', more: MIDDLE })}
  ${lettering(['NELL HATHAWAY'], { x: 240, y: 204, size: 24, fill: '#f5e4c4', font: NARROW, more: `${MIDDLE} ${SPACED}` })}`

/**
 * A flower is one petal repeated at steps of 60 degrees. With `r` 30 a petal reaches from 3 to 39
 * from the centre. The yellow disc is appended after the petals to cover their inner ends, and
 * `fill` is picked once so that all six match.
 */
export const coverGarden: Drawing = (chance) => `
  <rect width="480" height="720" fill="#1f4a3a"/>
  ${many(30, () => {
    const [x, y, r] = [chance(0, 480), chance(310, 720), chance(16, 38)]
    const fill = pick(chance, ['#e8a0a6', '#f3e2b8', '#d8614f', '#b7c48b'])
    return many(
      6,
      (n) => `<ellipse cx="${x}" cy="${y - r * 0.7}" rx="${r * 0.36}" ry="${r * 0.6}" fill="${fill}"
        transform="rotate(${n * 60} ${x} ${y})"/>`,
    ).concat(`<circle cx="${x}" cy="${y}" r="${r * 0.3}" fill="#f2c14b"/>`)
  })}
  ${lettering(['The Patient', 'Garden'], { x: 240, y: 112, size: 64, fill: '#f3e2b8', more: MIDDLE })}
  ${lettering(['Cecily Marsh'], { x: 240, y: 214, size: 26, fill: '#e8a0a6', more: `${MIDDLE} font-style="italic"` })}`

/**
 * Every layer is filled down to the bottom and the next one, 96 lower, covers the rest of it. The
 * colours are therefore listed from the top layer down, and reversing the drawing order would
 * leave only the highest layer.
 */
export const coverSoil: Drawing = (chance) => `
  <rect width="480" height="720" fill="#f2ecdf"/>
  ${['#6b4a2f', '#7f5a3a', '#4d3322', '#94704a', '#33231a']
    .map((fill, n) => {
      const y = 210 + n * 96
      return `<path d="M0,${y} q120,${chance(-30, 30)} 240,0 t240,0 V720 H0Z" fill="${fill}"/>`
    })
    .join('')}
  ${many(60, () => `<circle cx="${chance(0, 480)}" cy="${chance(260, 710)}" r="${chance(2, 9)}" fill="#d9c4a0" opacity=".6"/>`)}
  <path d="M100,470 q50,-40 90,0 t90,0 t80,4" stroke="#e39a86" stroke-width="15" fill="none" stroke-linecap="round"/>
  <path d="M372,212 v-50 q-34,-4 -36,-36 q34,0 36,30 q4,-38 40,-40 q0,38 -36,44" stroke="#4b7d3c" stroke-width="6" fill="#6fa151"/>
  ${lettering(['Soil,', 'Mostly'], { x: 38, y: 92, size: 74, fill: '#33231a', font: 'DejaVu Sans', more: 'font-weight="700"' })}
  ${lettering(['Greta Lindmark'], { x: 40, y: 690, size: 25, fill: '#f2ecdf', font: 'DejaVu Sans' })}`

/**
 * The steps are 40 high but only 38 apart, and the overlap of 2 keeps the background from showing
 * between them. The sea is drawn later from y 660 and hides steps 11 and 12 completely.
 */
export const coverSteps: Drawing = () => `
  <rect width="480" height="720" fill="#f1b23c"/>
  ${many(13, (n) => `<rect x="${n * 38}" y="${250 + n * 38}" width="480" height="40" fill="${n % 2 ? '#e4572e' : '#f7ecd0'}"/>`)}
  <circle cx="376" cy="170" r="58" fill="#e4572e"/><path d="M0,660 H480 V720 H0Z" fill="#1c5d78"/>
  ${lettering(['Ten Thousand', 'Steps', 'to the Sea'], { x: 32, y: 84, size: 50, fill: '#5a2413', font: NARROW, more: 'font-weight="700"' })}
  ${lettering(['OTTILIE CRANE'], { x: 240, y: 698, size: 23, fill: '#f7ecd0', font: NARROW, more: `${MIDDLE} ${SPACED}` })}`
