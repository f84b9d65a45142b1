import type { FendleId } from '@fendles/core/ids/recordId'

type Order = readonly FendleId[]

/** Makes quick taps on "Move up" build on each other, before the first result is visible. */
export function createExpectedOrders() {
  /** The order before the first tap, and the result of each tap since. */
  let orders: Order[] = []
  return {
    /** The result of the last tap, or the displayed order if that was changed elsewhere. */
    latest(displayed: Order): Order {
      const isExpected = orders.some((order) => order.join() === displayed.join())
      if (!isExpected) orders = [displayed]
      return orders.at(-1) ?? displayed
    },
    expect(order: Order): void {
      orders.push(order)
    },
    forget(): void {
      orders = []
    },
  }
}
