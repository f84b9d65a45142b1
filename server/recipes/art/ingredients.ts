import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { at, box, flat, form, leaf, line, MATERIALS, oval, type Paint, rods, turned } from './brush'

const { leaf: green, china, wood, glaze, glass, enamel } = MATERIALS

const garlicSkin = { light: '#FFF6EA', shade: '#EBD8CB', edge: '#A8877F' }
const onion = { light: '#B0527F', shade: '#8E3863', edge: '#5E2142' }
const onionFlesh = { light: '#FBEAF0', shade: '#F0D2DE', edge: '#8E3863' }
const tomato = { light: '#E8604A', shade: '#C7422F', edge: '#86271B' }
const lemon = { light: '#FAD75A', shade: '#EDB93A', edge: '#A97A16' }
const lemonFlesh = { light: '#FFF3C4', shade: '#FBE08A', edge: '#C9952A' }
const carrot = { light: '#F39A4B', shade: '#DB7A2C', edge: '#984B14' }
const mushroom = { light: '#D9B48C', shade: '#BD9066', edge: '#7A5534' }
const ginger = { light: '#E9C892', shade: '#D0A566', edge: '#8F6731' }
const butter = { light: '#FCE38F', shade: '#F2CC62', edge: '#B28A27' }
const eggshell = { light: '#F3CFAC', shade: '#DEAD82', edge: '#96663F' }
const cheese = { light: '#FBE6A9', shade: '#EFCB78', edge: '#AD8230' }
const pasta = { light: '#F9D98B', shade: '#E9BC5C', edge: '#A87823' }
const poultry = { light: '#F9CDBF', shade: '#EBA996', edge: '#AE6554' }
const salmon = { light: '#F89A78', shade: '#E87B58', edge: '#A94A2E' }
const soybean = { light: '#FFF9EC', shade: '#F1E4CB', edge: '#B39B73' }
const oil = { light: '#C9C153', shade: '#A9A038', edge: '#69671F' }
const soy = { light: '#7B4A3A', shade: '#5E3328', edge: '#3F2019' }
const miso = { light: '#EBC98F', shade: '#D5A968', edge: '#94692F' }
const pepper = { light: '#8B7D76', shade: '#685C58', edge: '#40383A' }
const cap = { light: '#D9604A', shade: '#B94432', edge: '#7E281B' }
const paper = { light: '#F2DFC0', shade: '#DDC29A', edge: '#997646' }

const bowl = (paint: Paint, gleam: string) =>
  form('M16 74C18 106 40 126 72 126C104 126 126 106 128 74z', paint, 10) +
  line('M28 90C33 104 44 113 58 116', gleam, 4)

const GRAIN = oval(0, 0, 7, 3.2)

const grains = (places: [x: number, y: number, angle: number][]) =>
  places
    .map(
      ([x, y, angle]) =>
        `<g transform="translate(${x} ${y}) rotate(${angle})">${flat(GRAIN, '#FFFBF0')}${line(GRAIN, '#C9AE84', 2)}</g>`,
    )
    .join('')

const tube =
  form('M20 44H118C132 44 132 92 118 92H20z', pasta, 5) +
  line('M32 56H122M32 68H126M32 80H122', '#CF9C3E', 3) +
  form(oval(20, 68, 11, 24), pasta, 0) +
  flat(oval(21, 68, 6, 15), '#B5812B')

/** The contents of SVGs with a size of 144 × 144. */
export const INGREDIENT_DRAWINGS: Record<IngredientArtId, string> = {
  garlic:
    form(
      'M60 18C62 32 58 42 48 50C28 62 16 76 16 94C16 114 36 126 62 126C88 126 108 114 108 94C108 76 96 62 76 50C68 42 68 32 70 20z',
      garlicSkin,
    ) +
    line('M58 48C42 66 38 98 46 121M68 48C84 66 88 98 80 121', '#CDAFA6', 3) +
    form('M98 82C120 84 132 98 130 112C128 126 108 130 96 122C86 114 88 94 98 82z', garlicSkin, 6) +
    line('M101 94C96 104 98 112 104 117', '#CDAFA6', 3),

  'red-onion':
    form(
      'M58 14C60 26 64 32 74 38C94 46 106 60 106 78C106 100 86 114 60 114C34 114 14 100 14 78C14 60 26 46 46 38C52 34 54 26 52 16z',
      onion,
    ) +
    line('M50 42C34 58 30 86 40 108M66 42C74 52 78 62 78 72', '#D58BAD', 3) +
    form(oval(92, 94, 36, 34), onionFlesh, 5) +
    line(oval(92, 94, 25, 23), '#C887A6', 3.5) +
    line(oval(92, 94, 14, 12), '#C887A6', 3.5) +
    flat(oval(92, 94, 4, 4), '#C887A6'),

  scallions:
    rods(
      [
        ['M30 122C52 96 74 60 84 18', 13],
        ['M40 128C66 104 92 72 112 30', 13],
        ['M50 132C80 114 108 90 128 58', 13],
      ],
      green,
    ) +
    rods(
      [
        ['M27 121C36 111 46 102 54 88', 14],
        ['M37 127C48 119 60 110 70 98', 14],
        ['M47 132C60 126 74 119 86 109', 14],
      ],
      { light: '#FBFAEA', shade: '#DFE6C4', edge: '#7F9C62' },
    ) +
    rods([['M28 92C44 100 66 116 76 130', 8]], cap),

  tomato:
    form(
      'M72 38C96 24 130 40 130 78C130 108 104 128 72 128C40 128 14 108 14 78C14 40 48 24 72 38z',
      tomato,
      10,
    ) +
    line('M30 74C31 64 35 57 42 52', '#F7A08D', 6) +
    leaf([72, 42], 36, -78) +
    leaf([72, 42], 36, 78) +
    leaf([72, 42], 32, -140) +
    leaf([72, 42], 32, 140) +
    rods([['M72 42C72 32 76 24 82 18', 9]], green),

  lemon:
    turned(
      -24,
      form(
        'M12 66C20 62 24 56 30 48C42 32 58 26 74 26C92 26 106 34 114 50C118 56 122 60 130 64C132 68 132 72 130 74C122 78 118 82 114 88C106 102 92 110 74 110C56 110 42 102 32 88C26 80 20 76 12 72z',
        lemon,
        9,
      ),
    ) +
    form(oval(96, 96, 36), lemon, 4) +
    flat(oval(96, 96, 28), '#FFF8DC') +
    [0, 60, 120, 180, 240, 300]
      .map(
        (angle) =>
          `<g transform="rotate(${angle} 96 96)">${flat('M96 91C90 84 88 76 90 72C94 70 98 70 102 72C104 76 102 84 96 91z', lemonFlesh.shade)}</g>`,
      )
      .join(''),

  carrot:
    leaf([98, 46], 40, 8) +
    leaf([98, 46], 40, 78) +
    leaf([98, 46], 46, 42) +
    form(
      'M82 36C96 30 114 48 108 62C98 86 62 116 20 128C16 129 14 126 16 122C30 82 58 46 82 36z',
      carrot,
      8,
    ) +
    line('M66 54L78 64M50 74L60 82M80 88L72 80M56 104L50 98', '#B95E1D', 4),

  mushroom:
    form('M88 84C90 98 90 112 84 122C90 130 118 130 124 122C118 112 118 98 120 84z', china, 6) +
    form('M74 88C74 68 88 58 104 58C120 58 134 68 134 88C134 94 74 94 74 88z', mushroom, 6) +
    form('M42 72C46 90 46 108 38 120C46 132 80 132 88 120C80 108 80 90 84 72z', china) +
    form('M10 72C10 38 34 16 63 16C92 16 116 38 116 72C116 82 10 82 10 72z', mushroom, 9) +
    line('M28 56C32 44 40 36 50 32', '#F0D6B8', 6),

  broccoli:
    form('M52 78C56 100 54 114 50 126C58 132 86 132 94 126C90 114 88 100 92 78z', {
      light: '#BFD98A',
      shade: '#9CBE66',
      edge: '#55803A',
    }) +
    line('M66 92V112M80 96V108', '#7FA651', 3.5) +
    form(
      'M40 92C20 94 10 78 18 64C8 48 24 32 40 36C46 14 76 10 86 24C104 16 124 30 118 48C136 56 132 82 114 86C108 96 92 98 84 90C74 100 50 102 40 92z',
      { light: '#5FA050', shade: '#447F3C', edge: '#265227' },
      9,
    ) +
    line(
      'M40 56C46 48 56 48 60 54M70 36C76 30 86 32 90 38M88 62C94 56 104 58 108 64M58 78C64 72 74 74 78 80M32 76C34 72 38 70 42 72',
      '#8CC474',
      4,
    ),

  ginger:
    form(
      'M26 70C36 64 46 68 54 64C60 58 56 48 58 38C62 22 82 22 86 36C88 46 82 54 86 60C94 62 98 54 106 48C120 38 138 48 132 64C128 74 116 76 112 84C110 94 116 100 110 108C102 118 88 114 84 104C72 104 60 112 46 112C20 114 8 80 26 70z',
      ginger,
      9,
    ) +
    line(
      'M62 40C68 44 76 44 82 40M112 50C118 54 122 60 122 68M92 100C98 102 106 100 110 94M64 72C68 82 68 92 62 102',
      '#A97D42',
      3.5,
    ) +
    form(oval(34, 91, 14, 18, -14), { light: '#FBEFB4', shade: '#F0DB8C', edge: ginger.edge }, 4),
  basil:
    rods([['M72 132C72 110 72 92 72 74', 7]], green) +
    leaf([72, 112], 56, -74) +
    leaf([72, 112], 56, 74) +
    leaf([72, 88], 62, -42) +
    leaf([72, 88], 62, 42) +
    leaf([72, 82], 66, 0),

  butter:
    form('M10 108C10 100 134 100 134 108C134 120 112 126 72 126C32 126 10 120 10 108z', glass, 5) +
    form('M24 62L50 42H122V84L104 106H24z', butter, 3) +
    flat('M27 62L51 44H119L100 62z', '#FFF2BE') +
    flat('M104 64L120 46V83L104 103z', '#E5B848') +
    line('M24 62H102L122 42M102 62V106', butter.edge) +
    line('M50 62V104M76 62V104', '#E0B64C', 3),

  egg:
    turned(
      16,
      form(
        'M96 26C116 26 130 56 130 78C130 100 116 114 96 114C76 114 62 100 62 78C62 56 76 26 96 26z',
        { light: '#FFF8EC', shade: '#EBD9C2', edge: '#AB8E6C' },
        8,
      ),
    ) +
    turned(
      -10,
      form(
        'M52 40C74 40 90 72 90 94C90 116 74 130 52 130C30 130 14 116 14 94C14 72 30 40 52 40z',
        eggshell,
        9,
      ),
    ) +
    line('M28 96C27 86 30 76 36 68', '#FDE9D6', 6),

  parmesan:
    form('M12 76L104 34C120 42 130 56 132 72V112L12 116z', cheese, 2) +
    flat('M15 77L104 37C118 44 127 56 129 70z', '#FFF2C8') +
    form(
      'M104 34C120 42 130 56 132 72V112L118 112V74C116 60 110 48 98 37z',
      { light: '#D69A4A', shade: '#BC7E31', edge: cheese.edge },
      3,
    ) +
    line('M12 76L118 73', cheese.edge) +
    line('M34 92H42M62 102H74M86 88H94M50 86H54M98 104H102', '#CFA250', 4),

  rigatoni: at(10, -2, turned(-36, tube), 0.86) + at(12, 28, turned(18, tube), 0.86),
  rice:
    form(
      'M20 78C26 44 50 28 72 28C94 28 118 44 124 78z',
      { light: '#FFFBF0', shade: '#EFE2C8', edge: '#C0A478' },
      8,
    ) +
    grains([
      [50, 54, 30],
      [70, 42, -20],
      [92, 54, 50],
      [62, 64, -50],
      [82, 66, 10],
      [38, 68, -10],
      [106, 68, -40],
      [74, 54, 80],
    ]) +
    bowl(glaze, '#A6CFCF'),
  flour:
    form('M32 34L28 122C28 128 32 130 38 130H106C112 130 116 128 116 122L112 34z', paper) +
    form(box(26, 16, 92, 24, 6), paper, 5) +
    rods([['M72 120V66', 6]], wood) +
    [78, 92, 106]
      .map((y) => leaf([72, y], 22, -48, butter) + leaf([72, y], 22, 48, butter))
      .join('') +
    leaf([72, 70], 22, 0, butter),

  'chicken-breast':
    form(
      'M18 118C8 106 22 84 34 66C48 44 70 22 98 22C124 22 136 46 130 68C124 88 104 94 88 104C68 116 30 132 18 118z',
      poultry,
      10,
    ) +
    line('M38 98C50 74 70 50 96 40', '#FFE7DE', 6) +
    line('M62 100C80 88 98 80 114 66M82 56C88 60 92 60 98 58', '#DF9C89', 4),
  salmon:
    form(
      'M10 66C20 40 52 30 84 30C110 30 128 40 134 58V74C120 100 90 116 58 116C34 116 14 104 10 82z',
      { light: '#B9C6CF', shade: '#93A3AF', edge: '#55646F' },
      3,
    ) +
    form(
      'M10 66C20 40 52 30 84 30C110 30 128 40 134 58C120 86 90 102 58 102C34 102 14 90 10 66z',
      salmon,
      6,
    ) +
    line(
      'M26 58L46 72L40 94M48 42L70 60L62 98M74 34L94 52L86 92M100 36L114 50L110 76',
      '#FFD9C8',
      4.5,
    ),
  tofu:
    form('M10 52L36 30H112V74L88 98H10z', soybean, 2) +
    flat('M14 52L37 32.500H107L87 52z', '#FFFFFA') +
    flat('M90 54L110 36V73L90 93z', '#E2D0AE') +
    line('M10 52H88L112 30M88 52V98', soybean.edge) +
    line('M24 68H28M46 82H52M66 66H70', '#D8C49E', 4) +
    form('M78 92L92 80H134V112L120 126H78z', soybean, 2) +
    flat('M82 92L93 82.500H129L119 92z', '#FFFFFA') +
    flat('M122 94L132 86V111L122 121z', '#E2D0AE') +
    line('M78 92H120L134 80M120 92V126M90 106H94M104 114H108', soybean.edge),
  'olive-oil':
    form(
      'M60 38C60 50 40 54 40 74V122C40 128 44 132 50 132H94C100 132 104 128 104 122V74C104 54 84 50 84 38z',
      oil,
    ) +
    form(box(58, 26, 28, 18, 4), glass, 4) +
    form(box(60, 12, 24, 18, 5), wood, 4) +
    form(box(40, 80, 64, 36, 1), china, 2) +
    leaf([76, 100], 24, 64) +
    form(oval(64, 100, 9, 11, 20), oil, 4),

  'white-miso':
    form(
      'M22 78C20 58 42 54 50 44C58 32 78 26 90 36C98 42 90 50 98 56C112 60 124 66 122 78z',
      miso,
      7,
    ) +
    line('M42 68C56 70 76 66 86 56M64 46C70 42 78 42 82 46', '#F9E4BE', 5) +
    bowl(enamel, '#F3A48F'),
  'soy-sauce':
    form(
      'M58 40C58 56 38 62 38 84V120C38 128 42 132 50 132H94C102 132 106 128 106 120V84C106 62 86 56 86 40z',
      soy,
    ) +
    line('M50 84C51 78 54 74 58 70', '#B08272', 5) +
    form('M56 42L60 16H84L88 42z', cap, 6) +
    form(box(38, 86, 68, 30, 1), china, 2) +
    flat(oval(72, 101, 9), cap.light),

  'black-pepper':
    form('M34 58C36 80 30 98 26 118C26 128 82 128 82 118C78 98 72 80 74 58z', wood) +
    form('M30 56C26 36 38 26 54 26C70 26 82 36 78 56C70 62 38 62 30 56z', wood, 7) +
    form(oval(54, 20, 8), MATERIALS.steel, 4) +
    line('M36 74C48 78 62 78 72 74', wood.edge, 3.5) +
    [
      [98, 116],
      [118, 108],
      [114, 126],
      [104, 96],
    ]
      .map(([x = 0, y = 0]) => form(oval(x, y, 8.5), pepper, 4))
      .join(''),

  salt:
    form('M42 52L34 120C34 128 38 132 46 132H98C106 132 110 128 110 120L102 52z', glass, 6) +
    form(
      'M39 86L35 120C35 127 39 131 46 131H98C105 131 109 127 109 120L105 86C92 80 52 92 39 86z',
      { light: '#FFFFFF', shade: '#EDF1F2', edge: glass.edge },
      4,
    ) +
    form('M38 54C38 28 52 14 72 14C92 14 106 28 106 54z', MATERIALS.steel) +
    [
      [58, 34],
      [72, 28],
      [86, 34],
      [65, 42],
      [79, 42],
    ]
      .map(([x = 0, y = 0]) => flat(oval(x, y, 3), MATERIALS.steel.edge))
      .join(''),
}
