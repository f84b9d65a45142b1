const formats = new Map<string, Intl.NumberFormat>()

/** Formats are cached, because creating one costs far more than using it. */
export function localeNumber(
  value: number,
  locale: string,
  options: Intl.NumberFormatOptions = {},
): string {
  const key = `${locale} ${JSON.stringify(options)}`
  let format = formats.get(key)
  if (!format) {
    format = new Intl.NumberFormat(locale, options)
    formats.set(key, format)
  }
  return format.format(value)
}

/** Formats a number the same way on every device, for texts that are parsed again. Never writes "1e-7". */
export function plainNumber(value: number): string {
  return localeNumber(value, 'en-US', { maximumSignificantDigits: 15, useGrouping: false })
}
