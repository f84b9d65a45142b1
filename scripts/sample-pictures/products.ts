/*
 * Draws ten products as strings of SVG elements, each alone in a square frame. Eight begin with
 * the shared backdrop from ground, which also brings in the shadow definition; the lamp and the
 * trowel paint a plain wall and insert that definition themselves. The shadow filter is usually
 * put on the main body only, with details painted over it afterwards. Just the worktop and the
 * basket take chance, for grain, knots and loose flecks; the others have fixed coordinates
 * throughout.
 */
import { type Drawing, gradient, many, pick, SHADOW } from './drawing'

// Product photos, in a frame of 720 by 720.

function ground(colour: string, floor: string): string {
  // The wall fills the whole frame and would cover anything before it, so this has to be the first
  // thing in a picture. The floor then covers the lowest 200 units.
  return `${SHADOW}<rect width="720" height="720" fill="${colour}"/><rect y="520" width="720" height="200" fill="${floor}"/>`
}

/**
 * The panel repeats the body's x, width and corner radius so that their upper corners coincide.
 */
export const productDishwasher: Drawing = () => `
  ${ground('#dfe6e8', '#c6cfd1')}
  <g filter="url(#shadow)"><rect x="196" y="110" width="328" height="480" rx="14" fill="#fafafa"/></g>
  <rect x="196" y="110" width="328" height="70" rx="14" fill="#eceeee"/><rect x="250" y="196" width="220" height="16" rx="8" fill="#b9c1c3"/>
  <circle cx="470" cy="146" r="16" fill="#3d7f8a"/>${many(4, (n) => `<circle cx="${232 + n * 28}" cy="146" r="6" fill="#9aa5a8"/>`)}
  <rect x="206" y="560" width="308" height="22" fill="#d5dadb"/>`

/**
 * The wheels differ in size, but their centres are offset so that they rest at almost the same
 * height: 500 + 84 is 584 and 520 + 62 is 582. The frame path ends in both centres, and the box is
 * painted over its long front tube.
 */
export const productCargoBike: Drawing = () => `
  ${ground('#f0e3cf', '#d8c5a6')}
  <g fill="none" stroke="#2c2c2c" stroke-width="13"><circle cx="560" cy="500" r="84"/><circle cx="140" cy="520" r="62"/></g>
  <g fill="none" stroke="#1f6b5c" stroke-width="15" stroke-linecap="round"><path d="M560,500 L470,340 L400,500 H560 M470,340 L450,300 M400,500 L392,330 M392,350 L140,520"/></g>
  <path d="M178,330 H376 L360,486 H206Z" fill="#c98f55"/><path d="M178,330 H376 L372,366 H184Z" fill="#a97240"/>
  <path d="M356,292 h70" stroke="#2c2c2c" stroke-width="13" stroke-linecap="round"/><path d="M420,296 h66 q8,-16 -12,-18 h-50z" fill="#2c2c2c"/>`

/**
 * Grain lines start along the left front edge, 25 across and 22 down per step, close to that
 * edge's own slope of 160 to 140. The knots are turned by -15 degrees to lie along the same grain.
 */
export const productWorktop: Drawing = (chance) => `
  ${ground('#e9ebe4', '#d3d6cc')}
  <g filter="url(#shadow)"><path d="M60,330 L520,210 L680,330 L220,470Z" fill="#c89a62"/><path d="M60,330 L220,470 V514 L60,374Z" fill="#a87b47"/><path d="M220,470 L680,330 V374 L220,514Z" fill="#8f6537"/></g>
  ${many(6, (n) => `<path d="M${88 + n * 25},${354 + n * 22} l460,${-126 + chance(-3, 3)}" stroke="#a97c48" stroke-width="3"/>`)}
  ${many(9, () => {
    const [x, y] = [chance(160, 470), chance(310, 370)]
    return `<ellipse cx="${x}" cy="${y}" rx="${chance(12, 26)}" ry="5" fill="none" stroke="#9a6d3b" stroke-width="2.5" transform="rotate(-15 ${x} ${y})"/>`
  })}`

/**
 * The paint surface, the label patch and the drip share one green, so a new shade has to be
 * entered in all three places.
 */
export const productPaint: Drawing = () => `
  ${ground('#eee7d8', '#dccfb5')}
  <g filter="url(#shadow)"><path d="M220,240 V560 Q360,610 500,560 V240Z" fill="#b9c0c2"/></g><ellipse cx="360" cy="240" rx="140" ry="42" fill="#dde2e3"/><ellipse cx="360" cy="242" rx="118" ry="32" fill="#5d7d4a"/>
  <path d="M220,330 Q360,380 500,330 V500 Q360,550 220,500Z" fill="#f7f2e4"/><path d="M250,392 Q360,424 470,392 V452 Q360,486 250,452Z" fill="#5d7d4a"/>
  <path d="M452,262 q16,60 6,120 q-18,26 -22,-6 q4,-60 -12,-104z" fill="#5d7d4a"/><path d="M222,250 q138,-230 276,0" fill="none" stroke="#8b9496" stroke-width="7"/>`

/**
 * The beam is painted before the shade, which hides its upper edge at y 400. The bright ellipse
 * comes last and forms the open underside.
 */
export const productLamp: Drawing = () => `
  ${gradient('glow', ['#ffe9a8', '#f3d9a0'])}
  ${SHADOW}<rect width="720" height="720" fill="#2e3b41"/><path d="M230,400 L90,720 H630 L490,400Z" fill="#ffe9a8" opacity=".2"/>
  <path d="M360,0 V190" stroke="#10171a" stroke-width="8"/><rect x="334" y="184" width="52" height="50" rx="8" fill="#b48a4a"/>
  <g filter="url(#shadow)"><path d="M190,404 Q210,238 360,232 Q510,238 530,404Z" fill="#2f7f6c"/></g><ellipse cx="360" cy="404" rx="170" ry="28" fill="url(#glow)"/>`

/**
 * The tube parts are drawn upright around x 350 and then tilted together by -24 degrees about
 * 350,300. As that point lies on their axis, a new part centred on x 350 will line up with them.
 */
export const productMicroscope: Drawing = () => `
  ${ground('#f7dfd4', '#e9c3b2')}
  <g filter="url(#shadow)"><rect x="200" y="560" width="330" height="44" rx="16" fill="#23496b"/></g>
  <path d="M440,570 Q560,420 430,260" fill="none" stroke="#2f618e" stroke-width="44"/><rect x="236" y="454" width="210" height="22" rx="6" fill="#1a1a1a"/>
  <g transform="rotate(-24 350 300)"><rect x="306" y="130" width="88" height="230" rx="16" fill="#f4b63f"/><rect x="318" y="92" width="64" height="48" rx="8" fill="#1a1a1a"/><rect x="326" y="356" width="48" height="62" rx="6" fill="#c7cdd1"/></g>
  <circle cx="474" cy="420" r="26" fill="#f4b63f"/><rect x="300" y="444" width="90" height="10" fill="#bfe3ea"/>`

/**
 * Both handles are mirrored around x 360, the middle of the frame, so a change to one needs the
 * opposite sign in the other.
 */
export const productPot: Drawing = () => `
  ${ground('#e3ddec', '#cbc2d8')}
  <g filter="url(#shadow)"><path d="M170,300 H550 V500 Q550,566 480,566 H240 Q170,566 170,500Z" fill="#f5efdf"/></g>
  <path d="M164,286 h392 v24 h-392z" fill="#24508f"/><path d="M176,286 Q360,196 544,286Z" fill="#f5efdf"/><circle cx="360" cy="226" r="20" fill="#24508f"/>
  <path d="M170,350 h-44 q-22,0 -22,30 t22,30 h44 M550,350 h44 q22,0 22,30 t-22,30 h-44" fill="none" stroke="#24508f" stroke-width="18"/>`

/**
 * The eight scallops alternate between 67 and 68 wide to make up 540, the distance from 630 back
 * to 90, in whole numbers.
 */
export const productUmbrella: Drawing = () => `
  ${ground('#f2ead9', '#e2d5ba')}
  <g filter="url(#shadow)"><path d="M90,390 A270,250 0 0 1 630,390 q-34,-34 -67,0 q-34,-34 -68,0 q-34,-34 -67,0 q-34,-34 -68,0 q-34,-34 -67,0 q-34,-34 -68,0 q-34,-34 -67,0 q-34,-34 -68,0Z" fill="#1f2f56"/></g>
  <g fill="none" stroke="#3c5187" stroke-width="4"><path d="M360,142 Q210,220 157,380 M360,142 Q290,230 292,380 M360,142 Q430,230 428,380 M360,142 Q510,220 563,380"/></g>
  <path d="M360,118 v24 M360,376 V560 q0,50 -44,50 t-44,-42" fill="none" stroke="#9a5a2e" stroke-width="17" stroke-linecap="round"/>`

/**
 * The can widens towards its base, so the lower band spans 274 and the upper one 256 to reach both
 * sides.
 */
export const productWateringCan: Drawing = () => `
  ${ground('#d8e6cf', '#bcd0ae')}
  <g filter="url(#shadow)"><path d="M250,300 H500 L520,560 H230Z" fill="#aab4b7"/></g><ellipse cx="375" cy="300" rx="125" ry="26" fill="#7f8b8f"/>
  <path d="M240,490 L96,270" stroke="#97a2a6" stroke-width="30"/><path d="M50,262 l64,-52 26,64 -52,30z" fill="#7f8b8f"/>
  <path d="M282,290 Q390,130 500,300 M512,340 q96,40 10,170" fill="none" stroke="#8a969a" stroke-width="18"/>
  <path d="M250,350 q120,28 256,0 M240,470 q130,30 274,0" fill="none" stroke="#8d989c" stroke-width="6"/>`

/**
 * Blade, neck and handle are laid out upright along x 360, then turned by 38 degrees around the
 * middle of the frame.
 */
export const productTrowel: Drawing = () => `
  ${SHADOW}<rect width="720" height="720" fill="#3f5a44"/>
  <g filter="url(#shadow)" transform="rotate(38 360 360)"><path d="M292,80 Q360,20 428,80 L416,300 Q360,344 304,300Z" fill="#c9743f"/><path d="M360,90 V290" stroke="#a4572b" stroke-width="8"/>
    <path d="M360,318 V420" stroke="#b3643a" stroke-width="24"/><rect x="332" y="410" width="56" height="230" rx="26" fill="#d9b987"/><path d="M332,452 h56" stroke="#b3643a" stroke-width="9"/></g>`

/**
 * The rings go from large to small, as a larger one painted later would hide those inside. The
 * ninth, 54 by 30 in radius, gets a fixed colour as the centre, so the test n < 8 has to follow
 * the count. An eleventh ring would have a negative height.
 */
export const productBasket: Drawing = (chance) => `
  ${ground('#efe5e0', '#dccdc5')}
  <g filter="url(#shadow)"><ellipse cx="360" cy="390" rx="270" ry="190" fill="#b98a4e"/></g>
  ${many(9, (n) => `<ellipse cx="360" cy="${384 - n * 3}" rx="${262 - n * 26}" ry="${182 - n * 19}" fill="${n < 8 ? pick(chance, ['#d6ab6d', '#c99a5a', '#e1bc83']) : '#b98a4e'}" stroke="#9c7139" stroke-width="4"/>`)}
  ${many(40, () => `<circle cx="${chance(200, 520)}" cy="${chance(270, 450)}" r="${chance(2, 5)}" fill="#fffaf0" opacity=".8"/>`)}`
