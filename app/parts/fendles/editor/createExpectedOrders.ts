import type { FendleId } from '@fendles/core/ids/recordId'

type Order = readonly FendleId[]

/** What quick taps on "Move up" count on from: the order that the last one makes, before it shows. */
export function createExpectedOrders() {
  /** The one that was drawn at the first tap, and those that each tap since then makes. */
  let orders: Order[] = []
  return {
    /** An order that none of these taps made is somebody else's, and counts. */
    latest(drawn: Order): Order {
      const isOnItsWay = orders.some((order) => order.join() === drawn.join())
      if (!isOnItsWay) orders = [drawn]
      return orders.at(-1) ?? drawn
    },
    expect(order: Order): void {
      orders.push(order)
    },
    forget(): void {
      orders = []
    },
  }
}
