export function reportRatio(what: string, [time = 0, other = 0]: number[]): void {
  console.log(
    `${what}: ${(time / other).toFixed(2)} (${time.toFixed(2)} ms, ${other.toFixed(2)} ms)`,
  )
}
