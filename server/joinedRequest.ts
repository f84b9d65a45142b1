import { IncomingMessage } from 'node:http'

const JOINED_BYTES = 16 * 1024
/** A connection ends when its request comes in more pieces than this that are tiny on average. */
const MAX_TINY_PIECES = 1000
const TINY_BYTES = 128

/**
 * A request whose body comes in pieces worth reading. Anybody may send a few bytes at a time, signed in
 * or not, and each piece takes hundreds of times its own room, and a walk through all who read it. No
 * honest program sends thousands of tiny pieces.
 */
export class JoinedRequest extends IncomingMessage {
  private held: Buffer[] = []
  private heldBytes = 0
  private pieces = 0
  private bytes = 0

  override push(piece: Buffer | null): boolean {
    // What had arrived before the connection ended still comes.
    if (this.destroyed) return false
    this.pieces++
    this.bytes += piece?.length ?? 0
    if (this.pieces > MAX_TINY_PIECES && this.bytes < this.pieces * TINY_BYTES) {
      this.destroy()
      return false
    }
    if (piece === null) {
      if (this.heldBytes > 0) this.handOn()
      return super.push(null)
    }
    this.held.push(piece)
    this.heldBytes += piece.length
    return this.heldBytes < JOINED_BYTES || this.handOn()
  }

  private handOn(): boolean {
    const whole = this.held.length === 1 ? this.held[0] : Buffer.concat(this.held)
    this.held = []
    this.heldBytes = 0
    return super.push(whole)
  }
}

/**
 * Node drops the rest of a request that is answered before anybody has begun to read it, as without a
 * sign-in, and the pieces of that would no longer be counted.
 */
export function countUnreadPieces(request: IncomingMessage): void {
  if (request.headers['transfer-encoding'] !== undefined) request.read(0)
}
