const names = new Intl.Collator(undefined, { sensitivity: 'base', numeric: true })

/** Sorts "Trip 2" before "Trip 10". Ignores case and accents. */
export const compareNames = names.compare
