import type { EquipmentArtId } from '@fendles/core/recipes/artwork/paintings'
import { box, flat, form, line, MATERIALS, oval, rods, turned } from './brush'

const { steel, iron, wood, enamel, glaze, china, glass } = MATERIALS

const GLEAM = '#F4F8FA'
const DARK = '#39415A'

const dots = (
  places: readonly (readonly [x: number, y: number])[],
  radius: number,
  colour: string,
) => places.map(([x, y]) => flat(oval(x, y, radius), colour)).join('')

/** The contents of SVGs with a size of 144 × 144. */
export const EQUIPMENT_DRAWINGS: Record<EquipmentArtId, string> = {
  'frying-pan':
    rods([['M92 92L128 128', 17]], wood) +
    form(oval(60, 60, 50), iron, 6) +
    form(oval(60, 60, 38), { light: '#5F6980', shade: '#7A859B', edge: '#4A5470' }, -5) +
    line('M34 58C36 46 44 38 54 35', '#A9B2C4', 5),

  saucepan:
    rods([['M94 66L134 54', 13]], wood) +
    form('M12 56H98V102C98 114 90 120 80 120H30C20 120 12 114 12 102z', steel, 9) +
    form(box(8, 46, 94, 16, 8), steel, 4) +
    line('M26 76V98', GLEAM, 6),

  stockpot:
    rods([['M24 70H10V86H24M120 70H134V86H120', 9]], steel) +
    form('M22 52H122V114C122 124 114 130 104 130H40C30 130 22 124 22 114z', enamel, 10) +
    form('M20 50C22 34 46 28 72 28C98 28 122 34 124 50z', enamel, 6) +
    form(box(14, 46, 116, 14, 7), enamel, 4) +
    form(oval(72, 22, 10, 8), wood, 4) +
    line('M38 76V108', '#F5A893', 6),

  'baking-tray':
    form(
      'M28 40H116C120 40 122 42 123 46L136 98C137 104 134 108 128 108H16C10 108 7 104 8 98L21 46C22 42 24 40 28 40z',
      steel,
      5,
    ) +
    form('M36 50H108L120 96H24z', { light: '#B4BFCB', shade: '#D2DAE2', edge: '#8491A4' }, -5) +
    line('M42 60L36 84', GLEAM, 5),

  'baking-dish':
    form(box(4, 58, 136, 22, 11), glaze, 5) +
    form('M16 62H128L118 110C117 116 112 120 106 120H38C32 120 27 116 26 110z', glaze, 9) +
    form(
      'M22 50H122C130 50 134 56 132 62C130 70 126 72 118 72H26C18 72 14 70 12 62C10 56 14 50 22 50z',
      glaze,
      3,
    ) +
    form('M28 56H116C122 56 122 66 114 66H30C22 66 22 56 28 56z', china, 0) +
    line('M36 86L39 102', '#B5D9D9', 6),

  'mixing-bowl':
    form('M10 50C12 96 36 120 52 124H92C108 120 132 96 134 50z', china, 11) +
    line('M20 80C50 90 94 90 124 80', enamel.light, 7) +
    form(oval(72, 48, 64, 17), china, 4) +
    form(oval(72, 50, 52, 11), { light: '#E4CDA8', shade: '#F4E4CA', edge: '#C7A77C' }, -3),

  'chef-knife': turned(
    -42,
    form('M48 52H148C150 72 128 92 98 94H48z', steel, 6) +
      line('M60 82H98C114 80 126 74 134 66', GLEAM, 4) +
      form(box(-8, 52, 58, 24, 9), wood, 6) +
      dots(
        [
          [6, 64],
          [21, 64],
          [36, 64],
        ],
        3,
        wood.edge,
      ),
  ),

  'cutting-board': turned(
    12,
    form(
      'M34 40H58V24C58 12 86 12 86 24V40H110C116 40 120 44 120 50V122C120 128 116 132 110 132H34C28 132 24 128 24 122V50C24 44 28 40 34 40z',
      wood,
      7,
    ) +
      flat(oval(72, 27, 6), wood.edge) +
      line('M38 58V114M56 52V84M56 98V120M88 56V76M88 90V118M106 60V112', '#CF975D', 4),
  ),

  whisk: turned(
    42,
    line('M72 84C38 66 38 10 72 8C106 10 106 66 72 84z', steel.edge, 8) +
      line('M72 84C38 66 38 10 72 8C106 10 106 66 72 84z', steel.light, 3.5) +
      line('M72 84C56 66 56 12 72 8C88 12 88 66 72 84z', steel.edge, 8) +
      line('M72 84C56 66 56 12 72 8C88 12 88 66 72 84z', steel.light, 3.5) +
      rods([['M72 92V138', 16]], wood) +
      form(box(63, 78, 18, 16, 4), steel, 4),
  ),

  spatula: turned(
    42,
    rods([['M72 66V92', 8]], steel) +
      rods([['M72 96V138', 16]], enamel) +
      form(
        'M48 8H96C100 8 102 10 102 14L96 60C95 66 92 70 86 70H58C52 70 49 66 48 60L42 14C42 10 44 8 48 8z',
        steel,
        6,
      ) +
      line('M59 24L61 52M72 24V52M85 24L83 52', steel.edge, 5),
  ),

  'wooden-spoon': turned(
    42,
    rods([['M72 56V136', 13]], wood) +
      form(
        'M72 2C94 2 100 24 96 42C93 58 84 66 72 66C60 66 51 58 48 42C44 24 50 2 72 2z',
        wood,
        6,
      ) +
      form(
        'M72 14C84 14 88 28 86 40C84 50 79 54 72 54C65 54 60 50 58 40C56 28 60 14 72 14z',
        { light: '#C98F56', shade: '#DBA76E', edge: '#A56F3B' },
        -4,
      ),
  ),

  tongs: turned(
    30,
    rods(
      [
        ['M70 124C54 96 44 66 42 34', 12],
        ['M74 124C90 96 100 66 102 34', 12],
      ],
      steel,
    ) +
      form('M34 16C42 10 50 14 52 24L54 42L38 48C32 38 30 24 34 16z', enamel, 5) +
      form('M110 16C102 10 94 14 92 24L90 42L106 48C112 38 114 24 110 16z', enamel, 5) +
      form(box(58, 112, 28, 20, 8), enamel, 5),
  ),
  colander:
    rods([['M20 56H9V70H22M124 56H135V70H122', 8]], enamel) +
    form('M44 112H100L106 128H38z', enamel, 4) +
    form('M16 56C18 94 44 118 72 118C100 118 126 94 128 56z', enamel, 10) +
    form(box(10, 46, 124, 14, 7), enamel, 4) +
    dots(
      [
        [36, 74],
        [54, 74],
        [72, 74],
        [90, 74],
        [108, 74],
        [45, 89],
        [63, 89],
        [81, 89],
        [99, 89],
        [58, 103],
        [72, 103],
        [86, 103],
      ],
      3.6,
      '#7A2717',
    ),

  'fine-sieve':
    rods([['M92 92L130 130', 13]], wood) +
    flat(oval(60, 60, 46), '#E3E9EE') +
    line(
      'M28 30L90 92M20 44L76 100M44 20L100 76M22 62L58 98M62 22L98 58M92 30L30 92M100 44L44 100M76 20L20 76M98 62L62 98M58 22L22 58',
      '#9AA7B7',
      2.5,
    ) +
    line(oval(60, 60, 47), steel.edge, 13) +
    line(oval(60, 60, 47), steel.light, 5.5),

  'kitchen-scale':
    form('M28 62H116L128 116C129 124 126 128 118 128H26C18 128 15 124 16 116z', enamel, 8) +
    form(box(60, 44, 24, 22, 4), steel, 4) +
    form('M12 28H132C130 44 118 50 104 50H40C26 50 14 44 12 28z', steel, 6) +
    form(oval(72, 95, 24), china, 4) +
    line('M72 95L84 84', DARK, 4.5) +
    line('M72 77V80M54 95H57M87 95H90', '#B08F62', 4),

  'measuring-jug':
    rods([['M100 50H116C128 50 130 60 128 70L124 88C122 98 116 100 100 100', 11]], glass) +
    form('M14 24L104 24V118C104 126 100 130 92 130H40C32 130 28 126 28 118V46z', glass, 7) +
    form(
      'M31 78H101V118C101 124 98 127 92 127H40C34 127 31 124 31 118z',
      { light: '#F7C66B', shade: '#E9AA45', edge: '#C58A2B' },
      6,
    ) +
    line('M44 46H62M44 62H56M44 78H62M44 94H56M44 110H62', enamel.shade, 4.5),

  blender:
    form('M34 20H106L98 86H46z', glass, 7) +
    rods([['M104 34H122L116 72H100', 9]], glass) +
    form('M39 52H102L98 84H46z', { light: '#F2A0A8', shade: '#E17A86', edge: '#B9505F' }, 6) +
    form(box(30, 10, 80, 14, 6), iron, 4) +
    form('M46 86H98L112 124C114 130 110 134 104 134H40C34 134 30 130 32 124z', enamel, 7) +
    form(oval(72, 110, 10), china, 4),

  grater:
    rods([['M54 30C54 6 90 6 90 30', 9]], wood) +
    form('M42 28H102L120 124C121 129 118 132 114 132H30C26 132 23 129 24 124z', steel, 8) +
    dots(
      [
        [58, 48],
        [72, 48],
        [86, 48],
        [54, 64],
        [66, 64],
        [78, 64],
        [90, 64],
        [50, 80],
        [64, 80],
        [80, 80],
        [94, 80],
        [47, 96],
        [63, 96],
        [81, 96],
        [97, 96],
        [44, 112],
        [62, 112],
        [82, 112],
        [100, 112],
      ],
      3.8,
      steel.edge,
    ),

  'food-thermometer': turned(
    42,
    rods([['M72 66V142', 7]], steel) +
      form(box(46, -2, 52, 70, 18), enamel, 7) +
      form(box(54, 10, 36, 26, 5), { light: '#D9E8C8', shade: '#B9CFA3', edge: '#6E8458' }, 3) +
      line('M63 17V29M72 17H80V29H72z', DARK, 3.5) +
      flat(oval(72, 51, 6), china.light),
  ),

  oven:
    form(box(8, 26, 128, 92, 12), enamel, 8) +
    rods([['M26 122V126M118 122V126', 11]], iron) +
    form(box(18, 40, 80, 62, 7), iron, 5) +
    form(box(27, 54, 62, 38, 4), { light: '#F7C66B', shade: '#E59A45', edge: DARK }, 6) +
    line('M30 78H86', '#8E5A28', 3.5) +
    line('M32 47H84', GLEAM, 4) +
    form(oval(117, 52, 8), china, 3) +
    form(oval(117, 76, 8), china, 3) +
    dots([[117, 97]], 4, '#FFE3A8'),
}
