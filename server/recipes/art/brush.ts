import { fnv1a } from '@fendles/core/values/fnv1a'

/** `edge` is the colour of the outline, which must be visible on any background. */
export type Paint = { light: string; shade: string; edge: string }

export const MATERIALS = {
  steel: { light: '#CDD5DE', shade: '#A3AFBD', edge: '#66738A' },
  iron: { light: '#707A90', shade: '#566076', edge: '#39415A' },
  wood: { light: '#E0AC73', shade: '#C68A50', edge: '#87562B' },
  enamel: { light: '#E5765A', shade: '#C8553B', edge: '#8B3120' },
  glaze: { light: '#7FB3B5', shade: '#5C9496', edge: '#366668' },
  china: { light: '#FBF1DF', shade: '#EAD6B6', edge: '#B08F62' },
  glass: { light: '#DCEEF2', shade: '#B4D6DE', edge: '#6797A5' },
  leaf: { light: '#7DB45A', shade: '#5C9440', edge: '#38662A' },
} satisfies Record<string, Paint>

const EDGE = 4

/** Draws a filled shape with an outline. Light comes from the upper left, so the lower right side is in shade. */
export function form(path: string, { light, shade, edge }: Paint, depth = 8): string {
  const clip = `form-${fnv1a(path)}`
  return `<clipPath id="${clip}"><path d="${path}"/></clipPath>
    <path d="${path}" fill="${shade}"/>
    <g clip-path="url(#${clip})"><path d="${path}" fill="${light}" transform="translate(${-depth} ${-depth})"/></g>
    ${line(path, edge)}`
}

/** Draws rods, such as stalks and handles, with one outline around all of them. */
export function rods(lines: readonly [path: string, width: number][], paint: Paint): string {
  const { light, shade, edge } = paint
  return [
    ...lines.map(([path, width]) => line(path, edge, width + EDGE)),
    ...lines.map(([path, width]) => line(path, shade, width - EDGE)),
    ...lines.map(
      ([path, width]) =>
        `<g transform="translate(-1.5 -1.5)">${line(path, light, (width - EDGE) * 0.68)}</g>`,
    ),
  ].join('')
}

export function line(path: string, colour: string, width = EDGE): string {
  return `<path d="${path}" fill="none" stroke="${colour}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"/>`
}

export function flat(path: string, colour: string): string {
  return `<path d="${path}" fill="${colour}"/>`
}

export function turned(angle: number, drawing: string): string {
  return `<g transform="rotate(${angle} 72 72)">${drawing}</g>`
}

export function at(x: number, y: number, drawing: string, scale = 1): string {
  return `<g transform="translate(${x} ${y}) scale(${scale})">${drawing}</g>`
}

export function oval(x: number, y: number, radiusX: number, radiusY = radiusX, angle = 0): string {
  const turn = (angle * Math.PI) / 180
  const [dx, dy] = [radiusX * Math.cos(turn), radiusX * Math.sin(turn)]
  const half = `a${radiusX} ${radiusY} ${angle} 1 1`
  return `M${x - dx} ${y - dy}${half} ${2 * dx} ${2 * dy}${half} ${-2 * dx} ${-2 * dy}z`
}

export function box(x: number, y: number, width: number, height: number, corner = 6): string {
  const turn = (dx: number, dy: number) => `a${corner} ${corner} 0 0 1 ${dx} ${dy}`
  const [across, down] = [width - 2 * corner, height - 2 * corner]
  return `M${x + corner} ${y}h${across}${turn(corner, corner)}v${down}${turn(-corner, corner)}h${-across}${turn(-corner, -corner)}v${-down}${turn(corner, -corner)}z`
}

export function leaf(
  [x, y]: [number, number],
  length: number,
  angle: number,
  paint: Paint = MATERIALS.leaf,
): string {
  const width = length * 0.42
  const blade = `M0 0C${width * 0.9} ${-length * 0.12} ${width} ${-length * 0.7} 0 ${-length}C${-width} ${-length * 0.7} ${-width * 0.9} ${-length * 0.12} 0 0z`
  const rib = line(`M0 0V${-length * 0.72}`, paint.edge, 2.5)
  return `<g transform="translate(${x} ${y}) rotate(${angle})">${form(blade, paint, 5)}${rib}</g>`
}
