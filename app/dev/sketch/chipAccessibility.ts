export function chipAccessibility(label: string, selected: boolean) {
  return spokenAs(cleaned(label) || undefined, selected)
}

/** Screen readers read "Recipes filter", not only "Recipes". */
export function filterChipAccessibility(label: string, selected: boolean) {
  const text = cleaned(label)
  const endsInFilter = /(^| )filters?$/i.test(text)
  return spokenAs(endsInFilter ? text : `${text} filter`.trim(), selected)
}

function spokenAs(label: string | undefined, selected: boolean) {
  return {
    role: 'button',
    'aria-label': label,
    'aria-pressed': selected,
    accessibilityState: { selected },
  } as const
}

function cleaned(text: string): string {
  return text.replace(/\s+/g, ' ').trim()
}
