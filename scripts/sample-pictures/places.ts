/*
 * Draws five outdoor scenes as strings of SVG elements: a harbour at dusk, an island, a misty
 * gate, a street with a tram and a bicycle by a wall. Depth comes from arithmetic on a position or
 * an index, which sets size, spread or opacity, and from painting distant layers first. In the
 * harbour, the glints on the water fan out with y: they reach about 34 either side of the sun's x
 * of 610 at y 478, and about 247 at y 715. Sky and sea gradients are emitted before the shapes
 * that refer to them by id.
 */
import { type Drawing, gradient, many, pick, ridge, SHADOW, SOFT } from './drawing'

// Pictures of the sample library, in a frame of 960 by 720.

export const harbour: Drawing = (chance) => `
  ${gradient('sky', ['#2b3a67', '#7d6b91', '#f0a37c', '#ffd9a0'])}
  ${gradient('water', ['#e9a77f', '#5c5f86', '#1f2947'])}${SOFT}
  <rect width="960" height="470" fill="url(#sky)"/>
  <circle cx="610" cy="400" r="120" fill="#ffe7b8" opacity=".55" filter="url(#soft)"/>
  <circle cx="610" cy="405" r="38" fill="#fff3d6"/>
  <path d="${ridge(chance, { y: 455, height: 30, step: 90 })}" fill="#4b4a72"/>
  ${many(3, (n) => {
    const x = 130 + n * 175
    return `<g stroke="#262a4a" stroke-width="9" fill="none" stroke-linecap="square">
      <path d="M${x},470 V250 M${x + 62},470 V250 M${x - 12},330 H${x + 74}"/>
      <path d="M${x - 62},250 H${x + 176}" stroke-width="11"/>
      <path d="M${x + 31},250 V180 L${x + 160},248 M${x + 31},180 L${x - 50},248" stroke-width="4"/>
      <path d="M${x + 128},252 V${chance(330, 400)}" stroke-width="3"/></g>`
  })}
  <path d="M660,470 h250 v-26 h-30 v-30 h-52 v30 h-178z" fill="#262a4a"/>
  <rect y="470" width="960" height="250" fill="url(#water)"/>
  ${many(70, () => {
    const y = chance(478, 715)
    const x = 610 + chance(-1, 1) * (y - 440) * 0.9
    return `<rect x="${x}" y="${y}" width="${chance(14, 70)}" height="3" rx="2" fill="#ffe0b0"
      opacity="${chance(0.15, 0.7)}"/>`
  })}`

/**
 * The bushes follow a parabola that imitates the hill: at x 610 top is 278, at x 800 it is about
 * 337. Adding 14 keeps their centres below that curve, and the lower bound never passes 380 for x
 * between 430 and 800. The sea is painted after the land, so it covers the feet of the hills,
 * which reach down to 388. Waves grow towards the viewer: at y 392 one is 8 wide, at y 712 it is
 * 88 wide and its line is more than four times as thick.
 */
export const island: Drawing = (chance) => `
  ${gradient('sky', ['#8fc1d9', '#d9ecef', '#fdf3e1'])}${gradient('sea', ['#9cc9cf', '#2f7f93'])}${SOFT}
  <rect width="960" height="380" fill="url(#sky)"/>
  ${many(
    7,
    () => `<ellipse cx="${chance(0, 960)}" cy="${chance(40, 210)}" rx="${chance(80, 190)}"
    ry="${chance(10, 26)}" fill="#fff" opacity=".7" filter="url(#soft)"/>`,
  )}
  <path d="M40,384 Q150,330 270,350 T470,384Z" fill="#a3bfc4"/>
  <path d="M360,388 Q440,250 560,232 Q640,222 700,290 Q770,330 880,388Z" fill="#4e7a64"/>
  <path d="M560,232 Q640,222 700,290 Q770,330 880,388 H640 Q600,300 560,232Z" fill="#3b6453"/>
  ${many(60, () => {
    const x = chance(430, 800)
    const top = 388 - (1 - ((x - 610) / 260) ** 2) * 110
    return `<circle cx="${x}" cy="${chance(top + 14, 380)}" r="${chance(5, 13)}"
      fill="${pick(chance, ['#567f5f', '#678f63', '#43705a'])}"/>`
  })}
  <path d="M610,372 h52 v-28 l-26,-16 -26,16z" fill="#f6efe3"/><path d="M604,346 l32,-22 32,22z" fill="#c8553d"/>
  <rect y="380" width="960" height="340" fill="url(#sea)"/>
  ${many(90, () => {
    const y = chance(392, 712)
    return `<path d="M${chance(-20, 940)},${y} q${(y - 360) / 8},-5 ${(y - 360) / 4},0" fill="none"
      stroke="#e7f6f4" stroke-width="${(y - 300) / 130}" opacity="${chance(0.2, 0.6)}"/>`
  })}
  <path d="M190,560 q60,34 128,0 l-14,30 h-100z" fill="#fff"/><path d="M250,552 V440 q62,54 56,104z" fill="#fff8ea"/>
  <path d="M242,546 V462 q-34,48 -36,84z" fill="#e9b44c"/>`

/**
 * The value near rises from 0 to about 0.97, making later trunks wider, taller and darker than
 * earlier ones. Its square in the opacity keeps the distant half faint: halfway it adds 0.125, at
 * the end about 0.47. The first trunks stop around y 430, above the ground, and the blurred
 * ellipse painted next softens their ends. The longer ones are covered by the ground shape, so
 * that shape has to come after the trunks. The last pale ellipse lies over the gate and puts some
 * mist in front of it.
 */
export const temple: Drawing = (chance) => `
  ${gradient('air', ['#dfe7e2', '#b9cbbf', '#7f9c86'])}${SOFT}
  <rect width="960" height="720" fill="url(#air)"/>
  ${many(34, (n) => {
    const near = n / 34
    const x = chance(-20, 980)
    return `<rect x="${x}" width="${8 + near * 34}" height="${430 + near * 230}"
      fill="#2f4a3c" opacity="${0.08 + near * near * 0.5}"/>`
  })}
  <ellipse cx="480" cy="470" rx="560" ry="90" fill="#eef3ee" opacity=".75" filter="url(#soft)"/>
  <path d="M0,560 Q480,480 960,560 V720 H0Z" fill="#4c7048"/>
  <path d="M400,720 Q470,600 462,520 h36 Q490,600 560,720Z" fill="#cfc8b4"/>
  <g fill="#b5432f"><rect x="330" y="250" width="26" height="292"/><rect x="604" y="250" width="26" height="292"/>
    <rect x="300" y="300" width="360" height="20"/>
    <path d="M262,232 Q480,262 698,232 l-10,34 Q480,286 272,266z"/></g>
  <path d="M254,220 Q480,252 706,220 l-2,14 Q480,264 256,234z" fill="#3a2a2a"/>
  ${many(
    150,
    () => `<circle cx="${chance(0, 960)}" cy="${chance(575, 720)}" r="${chance(4, 16)}"
    fill="${pick(chance, ['#5d8453', '#6f9860', '#456741'])}" opacity=".8"/>`,
  )}
  <ellipse cx="250" cy="380" rx="260" ry="50" fill="#fff" opacity=".4" filter="url(#soft)"/>`

export const tram: Drawing = (chance) => `
  ${gradient('sky', ['#6fb3dd', '#cfe8f3'])}${SHADOW}
  <rect width="960" height="720" fill="url(#sky)"/>
  ${many(8, (n) => {
    const left = n % 2 === 0
    const depth = Math.floor(n / 2)
    const width = 200 - depth * 38
    const x = left ? depth * 96 - 20 : 980 - depth * 96 - width
    const top = 40 + depth * 62
    const wall = pick(chance, ['#f2c9a1', '#f5e6c8', '#e8a598', '#b9d3c2', '#f0d77b'])
    return `<rect x="${x}" y="${top}" width="${width}" height="700" fill="${wall}"/>
      <rect x="${x}" y="${top}" width="${width}" height="14" fill="#b5563f"/>
      ${many(8, (w) => {
        const size = width / 5
        return `<rect x="${x + size * (0.7 + (w % 2) * 2.2)}" y="${top + 50 + Math.floor(w / 2) * size * 2.6}"
          width="${size}" height="${size * 1.6}" fill="#55707f" stroke="#fff" stroke-width="5"/>`
      })}`
  })}
  <path d="M350,330 h260 L860,720 H100Z" fill="#a9a29a"/>
  <path d="M432,330 L330,720 M528,330 L630,720" stroke="#6d6862" stroke-width="8"/>
  <path d="M0,90 Q480,250 960,70 M480,190 V262" stroke="#3d4650" stroke-width="3" fill="none"/>
  <g filter="url(#shadow)"><rect x="352" y="262" width="256" height="300" rx="26" fill="#f4bb1d"/>
    <rect x="352" y="262" width="256" height="66" rx="26" fill="#fff6df"/>
    <rect x="376" y="338" width="208" height="104" rx="8" fill="#35515f"/>
    <path d="M480,338 v104" stroke="#f4bb1d" stroke-width="10"/>
    <rect x="424" y="276" width="112" height="34" rx="4" fill="#2b2b2b"/>
    <text x="480" y="302" font-family="DejaVu Sans" font-weight="bold" font-size="26" fill="#ffd76a" text-anchor="middle">28</text>
    <circle cx="480" cy="488" r="19" fill="#fffbe8"/><rect x="352" y="524" width="256" height="38" fill="#8a2f22"/>
    <rect x="384" y="562" width="192" height="16" fill="#333"/></g>`

export const bike: Drawing = (chance) => `
  ${gradient('wall', ['#b3402f', '#96301f'])}${gradient('rock', ['#b9b2a8', '#8d867c'])}${SHADOW}
  <rect width="960" height="560" fill="url(#wall)"/>
  ${many(17, (n) => `<rect x="${n * 58 - 6}" width="5" height="560" fill="#6f1f13" opacity="${chance(0.4, 0.8)}"/>`)}
  <rect x="610" y="90" width="210" height="190" fill="#fff"/><rect x="626" y="106" width="178" height="158" fill="#8fb8c9"/>
  <path d="M715,106 v158 M626,185 h178" stroke="#fff" stroke-width="10"/>
  <rect y="552" width="960" height="168" fill="url(#rock)"/>
  ${many(
    26,
    () => `<ellipse cx="${chance(0, 960)}" cy="${chance(570, 715)}" rx="${chance(20, 90)}"
    ry="${chance(3, 12)}" fill="#6f695f" opacity=".3"/>`,
  )}
  <g fill="none" stroke-linecap="round" stroke-linejoin="round" filter="url(#shadow)">
    ${[240, 560]
      .map(
        (x) => `<circle cx="${x}" cy="500" r="96" stroke="#22262b" stroke-width="12"/>
      ${many(12, (n) => {
        const turn = (n * Math.PI) / 12
        const [dx, dy] = [Math.cos(turn) * 90, Math.sin(turn) * 90]
        return `<path d="M${x - dx},${500 - dy} L${x + dx},${500 + dy}" stroke="#cfd4d8" stroke-width="1.5"/>`
      })}`,
      )
      .join('')}
    <path d="M240,500 L330,350 H500 L400,500Z M330,350 L400,500 M500,350 L560,500 M500,350 L484,290" stroke="#1f7a6c" stroke-width="13"/>
    <path d="M330,350 L316,306 M484,290 q46,-16 58,12" stroke="#3a3f45" stroke-width="10"/>
    <path d="M284,302 h66" stroke="#4a2d1c" stroke-width="20"/></g>
  <path d="M520,296 h110 l-14,78 h-82z" fill="#c99a5b" stroke="#8f6531" stroke-width="5"/>
  ${many(9, (n) => `<circle cx="${532 + n * 11}" cy="${chance(268, 296)}" r="14" fill="${pick(chance, ['#fff', '#f4c542', '#7fa650', '#e8e3f5'])}"/>`)}`
