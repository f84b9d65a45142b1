type Price = { amount: number; currency: string }

/** "£12", "€9.50". A currency that isn't a three-letter code is written after the amount. */
export function priceWording({ amount, currency }: Price): string {
  const digits = Number.isInteger(amount) ? 0 : 2
  try {
    return new Intl.NumberFormat('en-GB', {
      style: 'currency',
      currency,
      minimumFractionDigits: digits,
      maximumFractionDigits: digits,
    }).format(amount)
  } catch {
    return `${amount.toFixed(digits)} ${currency}`
  }
}
