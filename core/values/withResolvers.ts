type Settled<Value> = Pick<PromiseWithResolvers<Value>, 'resolve' | 'reject'>

/** `Promise.withResolvers`, which phones may lack. */
export function withResolvers<Value>(): PromiseWithResolvers<Value> {
  const settle = {} as Settled<Value>
  const promise = new Promise<Value>((resolve, reject) =>
    Object.assign(settle, { resolve, reject }),
  )
  return { promise, ...settle }
}
