/*
 * Draws three kitchen scenes, a bowl of soup, a loaf on a board and a handwritten recipe card, as
 * strings of SVG elements with no root svg element. Each picture puts the gradients its fills
 * refer to by id at the front, then paints from back to front, because later SVG elements cover
 * earlier ones. The chance argument supplies numbers between two bounds for scattered details. In
 * the soup, herbs and specks are placed by angle and distance, at most 220 from the centre, so
 * they stay inside the broth circle of radius 240.
 */
import { type Drawing, glow, gradient, many, pick, SHADOW, SOFT } from './drawing'

// Pictures of the sample library, in a frame of 960 by 720.

export const soup: Drawing = (chance) => `
  ${gradient('cloth', ['#39576b', '#2b4455'], 'x2="1" y2="1"')}${glow('broth', '#ee8a2c', '#cf5f15')}${SOFT}${SHADOW}
  <rect width="960" height="720" fill="url(#cloth)"/>
  ${many(
    26,
    (n) => `<path d="M${n * 40 - 20},0 V720" stroke="#fff" stroke-width="9" opacity=".05"/>
    <path d="M0,${n * 40 - 20} H960" stroke="#fff" stroke-width="9" opacity=".05"/>`,
  )}
  <g filter="url(#shadow)"><circle cx="470" cy="365" r="288" fill="#f4efe6"/></g>
  <circle cx="470" cy="365" r="252" fill="#ddd5c8"/><circle cx="470" cy="368" r="240" fill="url(#broth)"/>
  <path d="M330,330 q60,-90 150,-40 t130,70 q-10,80 -110,70 t-130,-10 q-60,-40 -40,-90z" fill="#fff6e6" opacity=".92"/>
  <path d="M400,340 q70,-50 130,10 q-20,50 -80,40" fill="none" stroke="#f2b46b" stroke-width="10"/>
  ${many(34, () => {
    const [angle, distance] = [chance(0, 6.3), chance(10, 190)]
    const [x, y] = [470 + Math.cos(angle) * distance, 365 + Math.sin(angle) * distance]
    return `<ellipse cx="${x}" cy="${y}" rx="${chance(7, 17)}" ry="${chance(4, 7)}" fill="${pick(chance, ['#4f8a3c', '#6fa84f', '#3d6f30'])}"
      transform="rotate(${chance(0, 180)} ${x} ${y})"/>`
  })}
  ${many(60, () => {
    const [angle, distance] = [chance(0, 6.3), chance(0, 220)]
    return `<circle cx="${470 + Math.cos(angle) * distance}" cy="${365 + Math.sin(angle) * distance}" r="${chance(1.5, 4)}" fill="#7c2a12"/>`
  })}
  <g filter="url(#shadow)"><path d="M846,690 L822,330" stroke="#c9cdd0" stroke-width="20" stroke-linecap="round"/>
    <ellipse cx="816" cy="262" rx="44" ry="78" fill="#dfe3e5"/><ellipse cx="818" cy="268" rx="30" ry="60" fill="#b5bbbf"/></g>`

/**
 * The board comes before the loaf because the loaf's base at y 520 overlaps the board's top at y
 * 440. The seven grain lines run from y 456 to 570, inside the board. Each seed keeps its x and y
 * in variables, since the same point must serve as both its centre and its turning point.
 */
export const loaf: Drawing = (chance) => `
  ${gradient('table', ['#e8dcc8', '#c9b48f'])}${gradient('crust', ['#9b6236', '#6d3d1d', '#4a2813'])}${SOFT}${SHADOW}
  <rect width="960" height="720" fill="#d9d2c5"/><rect y="330" width="960" height="390" fill="url(#table)"/>
  <g filter="url(#shadow)"><rect x="90" y="440" width="780" height="150" rx="24" fill="#a9794a"/>
    ${many(7, (n) => `<path d="M100,${456 + n * 19} q390,${chance(-10, 10)} 760,0" stroke="#8a5d34" stroke-width="3" fill="none"/>`)}</g>
  <g filter="url(#shadow)"><path d="M170,500 V330 Q176,236 300,232 H690 Q806,238 810,330 V500 Q810,520 790,520 H190 Q170,520 170,500Z" fill="url(#crust)"/></g>
  ${many(11, () => {
    const x = chance(210, 760)
    return `<path d="M${x},${chance(240, 262)} l${chance(-20, 20)},${chance(24, 44)} l${chance(-16, 30)},${chance(12, 30)}"
      stroke="#d7a56c" stroke-width="${chance(3, 7)}" fill="none" stroke-linecap="round"/>`
  })}
  ${many(120, () => {
    const [x, y] = [chance(200, 780), chance(238, 330)]
    return `<ellipse cx="${x}" cy="${y}" rx="9" ry="4.5" fill="${pick(chance, ['#e5d3a8', '#cdb684', '#b9a06c'])}" transform="rotate(${chance(0, 180)} ${x} ${y})"/>`
  })}
  ${many(160, () => `<circle cx="${chance(120, 860)}" cy="${chance(540, 690)}" r="${chance(1, 4)}" fill="#fff" opacity=".6"/>`)}`

/**
 * Card, rules, stains and writing share one group turned by -3 degrees, so they stay aligned while
 * the wood behind stays level.
 */
export const recipeCard: Drawing = (chance) => {
  // The first entry is the title and the rest are body lines. They go into the markup unescaped,
  // so an ampersand or a less-than sign would have to be written as an entity.
  const lines = [
    'Kanelbullar',
    '5 dl mjölk, 50 g jäst',
    '1 dl socker, 150 g smör',
    '1 tsk kardemumma (nystött!)',
    'ungefär 13 dl mjöl',
    'Jäs 40 min. Kavla, rulla, skär.',
    '225 grader, 8 minuter',
  ]
  return `${gradient('wood', ['#8b6a4c', '#6f5138'], 'x2="1" y2="0"')}${SHADOW}
  <rect width="960" height="720" fill="url(#wood)"/>
  ${many(12, (n) => `<path d="M0,${n * 62} q480,${chance(-24, 24)} 960,0" stroke="#553b27" stroke-width="4" fill="none" opacity=".5"/>`)}
  <g transform="rotate(-3 480 360)"><g filter="url(#shadow)"><rect x="120" y="80" width="720" height="550" rx="6" fill="#f3e7c9"/></g>
    <path d="M120,170 H840" stroke="#c8574b" stroke-width="3"/>
    ${many(7, (n) => `<path d="M120,${238 + n * 62} H840" stroke="#9fb6c4" stroke-width="2"/>`)}
    <circle cx="700" cy="500" r="62" fill="none" stroke="#a9743e" stroke-width="10" opacity=".35"/>
    ${many(9, () => `<circle cx="${chance(140, 820)}" cy="${chance(100, 620)}" r="${chance(4, 15)}" fill="#b98a4e" opacity=".25"/>`)}
    <g font-family="DejaVu Serif Condensed" font-style="italic" fill="#23406b" filter="url(#hand)">
      ${lines.map((line, n) => `<text x="160" y="${n === 0 ? 156 : 168 + n * 62}" font-size="${n === 0 ? 52 : 35}">${line}</text>`).join('')}</g></g>`
}
