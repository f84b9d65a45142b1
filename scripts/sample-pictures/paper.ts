/*
 * Draws six flat or hand-made subjects as strings of SVG elements: a crayon house, patterned
 * tiles, a garden sketch, a floor plan, paint samples and a bookshelf. Regular layouts are worked
 * out from a running index, with the remainder giving the column and the whole quotient giving the
 * row. Irregular ones take numbers from chance, while the tiles and the floor plan use no chance
 * at all. In each picture the order of the elements is the order of painting, so moving a fragment
 * changes what covers what.
 */
import { type Drawing, gradient, many, pick, SHADOW } from './drawing'

// Pictures of the sample library, in a frame of 960 by 720.

export const drawing: Drawing = (chance) => `
  <rect width="960" height="720" fill="#fffdf6"/>
  <g fill="none" stroke-linecap="round" stroke-linejoin="round" filter="url(#hand)">
    ${many(32, (n) => `<path d="M${n * 31 - 10},${chance(610, 640)} l${chance(4, 18)},${chance(40, 70)}" stroke="#5fae45" stroke-width="15"/>`)}
    <g stroke="#f5b921" stroke-width="15"><circle cx="130" cy="130" r="56"/>
      ${many(9, (n) => {
        const turn = (n * Math.PI) / 4.5
        return `<path d="M${130 + Math.cos(turn) * 78},${130 + Math.sin(turn) * 78} L${130 + Math.cos(turn) * 118},${130 + Math.sin(turn) * 118}"/>`
      })}</g>
    <path d="M330,610 V380 H610 V610Z" stroke="#d8402f" stroke-width="15"/><path d="M300,384 L470,240 L640,384" stroke="#7b4bb0" stroke-width="17"/>
    <path d="M440,606 V500 H510 V606" stroke="#3b77c9" stroke-width="14"/><rect x="360" y="420" width="56" height="52" stroke="#3b77c9" stroke-width="12"/>
    <rect x="538" y="420" width="50" height="52" stroke="#3b77c9" stroke-width="12"/>
    <g stroke="#ef8a2c" stroke-width="13"><ellipse cx="790" cy="560" rx="80" ry="46"/><circle cx="706" cy="498" r="38"/>
      <path d="M680,470 l-6,-38 28,20 M722,464 l16,-34 10,36 M868,548 q56,-40 30,-100 M740,600 v34 M838,600 v34"/></g>
    <path d="M694,494 v2 M716,494 v2 M698,512 q8,8 16,0" stroke="#333" stroke-width="8"/>
    ${many(
      3,
      (
        n,
      ) => `<path d="M${50 + n * 76},640 V${chance(350, 430)}" stroke="#3f9142" stroke-width="11"/>
      <circle cx="${50 + n * 76}" cy="${380 - n * 12}" r="30" stroke="#f5c518" stroke-width="17"/>`,
    )}
  </g>`

/**
 * One tile of 156 is defined once and placed 35 times at steps of 161, which leaves a joint of 5
 * showing the grey behind. Seven columns start at x -80 and five rows at y -44, so the grid runs
 * past all four edges of the frame. The test n % 5 === 2 dims seven tiles, and because 5 and 7
 * share no factor, each column gets exactly one. A new column count must be changed in both the
 * remainder and the division.
 */
export const tiles: Drawing = () => `
  <defs><g id="tile"><rect width="156" height="156" fill="#f3f3ee"/>
    <g fill="none" stroke="#27519e" stroke-width="7"><circle cx="78" cy="78" r="30"/>
      <path d="M0,44 Q44,44 44,0 M112,0 Q112,44 156,44 M156,112 Q112,112 112,156 M44,156 Q44,112 0,112"/></g>
    <g fill="#3c6dc0"><path d="M78,14 q16,22 0,36 q-16,-14 0,-36z M78,142 q16,-22 0,-36 q-16,14 0,36z M14,78 q22,-16 36,0 q-14,16 -36,0z M142,78 q-22,-16 -36,0 q14,16 36,0z"/></g>
    <circle cx="78" cy="78" r="12" fill="#e0a92e"/></g></defs>
  <rect width="960" height="720" fill="#c9c7be"/>
  ${many(35, (n) => `<use href="#tile" x="${(n % 7) * 161 - 80}" y="${Math.floor(n / 7) * 161 - 44}" opacity="${n % 5 === 2 ? 0.86 : 1}"/>`)}
  <path d="M120,0 L420,720 H0 V0Z" fill="#fff7df" opacity=".22"/><path d="M562,278 l44,70 -18,52" stroke="#8a887f" stroke-width="3" fill="none"/>`

/**
 * Each row of numbers is a centre and two radii, and the dashed inner ring is scaled from them:
 * 120 by 80 becomes 84 by 52.8. The fallback to 0 only satisfies the type check before
 * multiplying, as the three rows are complete. The path is drawn twice with the same coordinates,
 * first broad and then dotted, so both copies must be edited together. Each green circle shares
 * its stored centre with its dark dot.
 */
export const sketch: Drawing = (chance) => `
  <rect width="960" height="720" fill="#f8f5ec"/>
  ${many(24, (n) => `<path d="M${n * 42},0 V720 M0,${n * 42} H960" stroke="#d9e2e4" stroke-width="1.5"/>`)}
  <g filter="url(#hand)" stroke-linecap="round">
    ${[
      [250, 220, 120, 80],
      [470, 360, 130, 70],
      [690, 510, 110, 62],
    ]
      .map(
        ([
          x,
          y,
          rx,
          ry,
        ]) => `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="#a9d3de" opacity=".8"/>
      <ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="none" stroke="#2d5f73" stroke-width="4"/>
      <ellipse cx="${x}" cy="${y}" rx="${(rx ?? 0) * 0.7}" ry="${(ry ?? 0) * 0.66}" fill="none" stroke="#2d5f73" stroke-width="2" stroke-dasharray="9 9"/>`,
      )
      .join('')}
    <path d="M40,420 C220,440 260,330 380,270 S640,190 700,330 S820,640 940,600" fill="none" stroke="#e8c07a" stroke-width="34"/>
    <path d="M40,420 C220,440 260,330 380,270 S640,190 700,330 S820,640 940,600" fill="none" stroke="#6b5a3c" stroke-width="3" stroke-dasharray="2 12"/>
    ${many(46, () => {
      const [x, y] = [chance(40, 160), chance(40, 690)]
      return `<circle cx="${x}" cy="${y}" r="${chance(14, 30)}" fill="#9cc07a" opacity=".6"/><circle cx="${x}" cy="${y}" r="3" fill="#35502a"/>`
    })}
    <g font-family="DejaVu Serif Condensed" font-style="italic" font-size="28" fill="#a03c2c"><text x="392" y="150">wind!</text>
      <text x="186" y="232">north, 40 cm</text><text x="628" y="520">puddle</text><text x="720" y="150">too big tree →</text></g>
    <path d="M380,160 H200 m26,-14 l-26,14 26,14" stroke="#a03c2c" stroke-width="5" fill="none"/>
    <circle cx="880" cy="210" r="52" fill="#6f9c52"/></g>`

/**
 * Measurements and labels are plain text, not derived from the coordinates, so moving a wall means
 * editing them by hand. The right wall leaves a gap from y 360 to 460, and the door arc is a
 * quarter circle of radius 100 around 810,460 that fits it exactly. The three x values place small
 * blocks above and below the table, each 8 away from its edge: 290 + 32 is 322 against 330, and
 * 450 against 458.
 */
export const floorPlan: Drawing = () => `
  <rect width="960" height="720" fill="#fbfaf6"/>
  <g fill="none" stroke="#2c3440" stroke-width="14"><path d="M150,110 H810 V360 M810,460 V610 H520 M400,610 H150 V110"/></g>
  <path d="M810,360 A100,100 0 0 0 710,460 H810" fill="none" stroke="#2c3440" stroke-width="3"/>
  <g fill="#efe7d6" stroke="#2c3440" stroke-width="4"><rect x="158" y="118" width="560" height="92"/><rect x="158" y="210" width="92" height="260"/>
    <rect x="400" y="330" width="230" height="120" rx="10"/></g>
  <g fill="none" stroke="#2c3440" stroke-width="4"><rect x="330" y="134" width="110" height="60" rx="10"/><circle cx="560" cy="150" r="16"/><circle cx="606" cy="150" r="16"/>
    <circle cx="560" cy="184" r="11"/><circle cx="606" cy="184" r="11"/><rect x="170" y="390" width="68" height="70"/></g>
  ${[430, 500, 570].map((x) => `<rect x="${x}" y="290" width="46" height="32" rx="8" fill="#c8d9d0"/><rect x="${x}" y="458" width="46" height="32" rx="8" fill="#c8d9d0"/>`).join('')}
  <g stroke="#c4513b" stroke-width="3"><path d="M150,70 H810 M150,58 v24 M810,58 v24 M90,110 V610 M78,110 h24 M78,610 h24"/></g>
  <g font-family="DejaVu Sans" font-size="24" fill="#c4513b" text-anchor="middle"><text x="480" y="58">4.38 m</text><text transform="translate(70 360) rotate(-90)">3.20 m</text></g>
  <g font-family="DejaVu Serif Condensed" font-style="italic" font-size="25" fill="#3c6d8c" filter="url(#hand)"><text x="420" y="400">homework here</text>
    <text x="262" y="300">bread rises</text><text x="560" y="560">tower</text></g>`

/**
 * The index n picks one of four blocks in two columns and two rows: n = 3 gives x 490 and y 370.
 * Strokes are 25 thick but only 17 apart, so neighbours overlap by about 8 and leave no bare
 * stripe, while their varying opacity keeps them visible as strokes. The captions have fixed
 * positions, so reordering the colours does not move the numbers with them.
 */
export const swatches: Drawing = (chance) => `
  ${gradient('wall', ['#efebe2', '#ddd6c8'], 'x2="1" y2="1"')}${SHADOW}
  <rect width="960" height="720" fill="url(#wall)"/>
  ${['#7d9a6d', '#5f8168', '#4a6b52', '#93a57c']
    .map((green, n) => {
      const [x, y] = [110 + (n % 2) * 380, 70 + Math.floor(n / 2) * 300]
      return many(15, (stroke) => {
        const top = y + stroke * 17
        return `<path d="M${x + chance(-14, 10)},${top} q170,${chance(-7, 7)} ${340 + chance(-20, 16)},0" stroke="${green}"
          stroke-width="25" stroke-linecap="round" opacity="${chance(0.82, 1)}"/>`
      })
    })
    .join('')}
  <g font-family="DejaVu Serif Condensed" font-style="italic" font-size="32" fill="#5a5347" filter="url(#hand)"><text x="120" y="362">1</text><text x="500" y="362">2 (morning)</text>
    <text x="120" y="664">3 (evening)</text><text x="500" y="664">4</text></g>`

/**
 * Each shelf is filled from left to right until x reaches 930; the last book may run past the
 * frame and is cut off there. Every round adds at least 22 to x, so the loop ends. A leaning book
 * turns 6 degrees around its lower left corner, which shifts the top of a 196 tall one by about
 * 20.5, hence the gap of 26 instead of 2. The shelf board is painted after the books and hides the
 * corner that dips below the floor line.
 */
export const bookshelf: Drawing = (chance) => `
  ${gradient('back', ['#5a4030', '#3e2b20'])}${SHADOW}
  <rect width="960" height="720" fill="url(#back)"/>
  ${many(3, (shelf) => {
    const floor = 222 + shelf * 236
    let x = 20
    let spines = ''
    while (x < 930) {
      const [width, height] = [chance(20, 52), chance(130, 196)]
      const colour = pick(chance, [
        '#b5462f',
        '#2f6b62',
        '#e1b64a',
        '#35507a',
        '#efe5cf',
        '#7c3f5d',
        '#8aa06a',
        '#c97b4a',
      ])
      const lean = chance(0, 1) > 0.93 ? 6 : 0
      spines += `<g transform="rotate(${lean} ${x} ${floor})"><rect x="${x}" y="${floor - height}" width="${width}" height="${height}" rx="2" fill="${colour}"/>
        <rect x="${x}" y="${floor - height + 18}" width="${width}" height="5" fill="#fff" opacity=".45"/>
        <rect x="${x + width * 0.35}" y="${floor - height * 0.7}" width="${width * 0.3}" height="${height * 0.36}" fill="#fff" opacity=".35"/></g>`
      x += width + (lean ? 26 : 2)
    }
    return `${spines}<rect y="${floor}" width="960" height="24" fill="#a97c52"/><rect y="${floor + 24}" width="960" height="16" fill="#000" opacity=".25"/>`
  })}`
