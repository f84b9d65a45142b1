/** On phones, the finger that held a row presses nothing when it lifts. */
export function ignoreLift(): void {}
