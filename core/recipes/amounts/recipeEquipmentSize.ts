import { escapePattern } from '../../values/escapePattern'

/** The size to show next to a tool's name. Null if the name contains it: "23-cm cake tin". */
export function recipeEquipmentSize(name: string, size: string | null | undefined): string | null {
  const written = size?.trim()
  if (!written) return null
  const isInName = new RegExp(
    String.raw`(?<![\p{L}\p{N}])${escapePattern(comparable(written))}(?![\p{L}\p{N}])`,
    'u',
  ).test(comparable(name))
  return isInName ? null : written
}

function comparable(text: string): string {
  return text
    .toLocaleLowerCase()
    .replace(/[-‐‑–—\s]+/g, ' ')
    .trim()
}
