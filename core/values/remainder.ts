/** Never negative, unlike %. */
export function remainder(n: number, divisor: number): number {
  return ((n % divisor) + divisor) % divisor
}
