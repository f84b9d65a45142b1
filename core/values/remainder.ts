/** Like %, but never negative. */
export function remainder(n: number, divisor: number): number {
  return ((n % divisor) + divisor) % divisor
}
