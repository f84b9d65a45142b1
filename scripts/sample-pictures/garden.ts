/*
 * Draws garden scenes and a cat as strings of SVG shapes, from the background forwards, because
 * later shapes cover earlier ones. Depth is made with plain arithmetic: in a bed of the allotment,
 * plants in a lower row stand further apart and are larger, from a radius of 12 in row 0 to 18 in
 * row 3. Where a picture is random, the order of the calls to `chance` fixes its look, so a new
 * call changes everything drawn after it. Gradients and filters are found by id within the
 * finished picture.
 */
import { type Drawing, gradient, many, pick, ridge, SHADOW, SOFT } from './drawing'

// Pictures of the sample library, in a frame of 960 by 720.

export const allotment: Drawing = (chance) => `
  ${gradient('sky', ['#9fd0e6', '#f7f0d9'])}${gradient('grass', ['#9dbb62', '#4f7d3a'])}${SOFT}
  <rect width="960" height="720" fill="url(#sky)"/>
  <path d="${ridge(chance, { y: 330, height: 90, step: 120 })}" fill="#8fb08a"/>
  <path d="M0,350 Q480,300 960,350 V720 H0Z" fill="url(#grass)"/>
  <path d="M150,420 V268 l86,-58 86,58 V420Z" fill="#7c4a34"/><path d="M128,276 l108,-78 108,78 -16,16 -92,-66 -92,66z" fill="#3b4148"/>
  <rect x="206" y="320" width="60" height="100" fill="#d8e3d0"/><path d="M206,320 h60 v100" fill="none" stroke="#54301f" stroke-width="5"/>
  <path d="M760,440 Q752,340 742,270" stroke="#5e4331" stroke-width="24" fill="none"/>
  ${many(90, () => {
    const [angle, distance] = [chance(0, 6.3), chance(0, 130)]
    return `<circle cx="${742 + Math.cos(angle) * distance * 1.15}" cy="${215 + Math.sin(angle) * distance * 0.8}" r="${chance(12, 30)}"
      fill="${pick(chance, ['#6e9a45', '#86ad55', '#557f38', '#9dbf69'])}"/>`
  })}
  ${many(11, () => `<ellipse cx="${chance(640, 850)}" cy="${chance(170, 290)}" rx="8" ry="12" fill="#e6c34a"/>`)}
  ${many(3, (bed) => {
    const x = 70 + bed * 290
    return `<path d="M${x + 34},470 h200 l34,170 h-268z" fill="#5b3d2a"/><path d="M${x},640 h268 v16 h-268z" fill="#8a6a4a"/>
      ${many(24, (n) => {
        const row = Math.floor(n / 6)
        const px = x + 40 - row * 7 + (n % 6) * (36 + row * 3)
        const py = 496 + row * 34
        const leaf = pick(
          chance,
          bed === 1 ? ['#d8577b', '#f2a03d', '#f6e05e'] : ['#7bb04f', '#5f9440', '#a5c96a'],
        )
        return `<circle cx="${px}" cy="${py}" r="${12 + row * 2}" fill="${leaf}"/>
          <circle cx="${px + 9}" cy="${py - 8}" r="${8 + row}" fill="${leaf}" opacity=".7"/>`
      })}`
  })}`

/**
 * The blurred discs come first, so the window bars and the sill stay sharp in front of them. Pots
 * are 176 apart and 140 wide, the last one ending at x 904. `clay` is picked once, so that pot and
 * rim match. The stems are built before the returned template but inserted after the soil, or the
 * soil would cover their feet. `top` is kept because the stem and both leaves meet there, and the
 * opposite turns of 22 degrees lift the outer ends of the leaves.
 */
export const seedlings: Drawing = (chance) => `
  ${gradient('light', ['#fdf6df', '#dcecdc', '#b6d4c6'])}${gradient('sill', ['#efe2cc', '#cdb795'])}${SOFT}${SHADOW}
  <rect width="960" height="720" fill="url(#light)"/>
  ${many(
    14,
    () => `<circle cx="${chance(0, 960)}" cy="${chance(0, 430)}" r="${chance(30, 110)}"
    fill="${pick(chance, ['#fff', '#a9cf9f', '#f9e3a4', '#8dbf9a'])}" opacity=".45" filter="url(#soft)"/>`,
  )}
  <path d="M300,0 V500 M0,180 H960" stroke="#fbf7ee" stroke-width="24"/>
  <rect y="520" width="960" height="200" fill="url(#sill)"/>
  ${many(5, (pot) => {
    const x = 60 + pot * 176
    const clay = pick(chance, ['#c9714b', '#b8613e', '#d08560'])
    const stems = many(3, (n) => {
      const sx = x + 36 + n * 34
      const top = chance(330, 420)
      return `<path d="M${sx},480 Q${sx + chance(-14, 14)},${top + 40} ${sx},${top}" stroke="#6e9f4b" stroke-width="6" fill="none"/>
        <ellipse cx="${sx - 20}" cy="${top}" rx="22" ry="10" fill="#7db356" transform="rotate(22 ${sx - 20} ${top})"/>
        <ellipse cx="${sx + 20}" cy="${top - 2}" rx="22" ry="10" fill="#8fc467" transform="rotate(-22 ${sx + 20} ${top})"/>`
    })
    return `<g filter="url(#shadow)"><path d="M${x},478 h140 l-18,128 h-104z" fill="${clay}"/>
      <rect x="${x - 8}" y="462" width="156" height="30" rx="6" fill="${clay}"/></g>
      <ellipse cx="${x + 70}" cy="466" rx="66" ry="8" fill="#4a3325"/>${stems}
      <rect x="${x + 104}" y="404" width="22" height="70" rx="3" fill="#fffaf0"/>`
  })}`

/**
 * Uses no random numbers. The head is filled with the background colour and follows the body, so
 * it hides the body's outline behind it; change both colours together. The filter `hand` isn't
 * defined in the returned string, so the surrounding `svg` has to contain `HAND`. The shadow on
 * the floor lies outside the group and keeps its smooth edge.
 */
export const cat: Drawing = () => `
  <rect width="960" height="720" fill="#f6f1e7"/>
  <g fill="none" stroke="#2e2b2a" stroke-width="7" stroke-linecap="round" filter="url(#hand)">
    <path d="M250,470 C220,330 360,230 520,240 C700,250 780,370 742,470 C716,540 560,560 430,548 C330,540 262,520 250,470Z"/>
    <path d="M262,440 C230,400 250,330 300,330 L318,288 L352,326 C380,320 400,326 418,336 L452,304 L454,356 C480,400 452,470 380,474 C320,478 280,466 262,440Z" fill="#f6f1e7"/>
    <path d="M306,398 q16,12 32,0 M378,402 q16,12 32,0 M350,424 q8,8 16,0 M358,430 v10"/>
    <path d="M742,470 C800,520 720,590 600,580 C520,574 470,570 440,590"/>
    <path d="M560,262 q20,40 8,74 M610,270 q22,40 10,78 M660,292 q18,36 8,68"/>
    <path d="M282,430 h-70 M284,442 l-66,18 M444,430 h64 M440,444 l62,20"/></g>
  <path d="M210,596 Q480,640 790,600" stroke="#c9bfae" stroke-width="26" opacity=".5" stroke-linecap="round" fill="none"/>`
