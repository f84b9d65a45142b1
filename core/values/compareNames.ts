const names = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })

/** "Trip 2" comes before "Trip 10", and neither case nor accents count. */
export const compareNames = names.compare
