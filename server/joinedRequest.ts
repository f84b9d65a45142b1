import { IncomingMessage } from 'node:http'

const JOINED_BYTES = 16 * 1024

/**
 * A request whose body comes in pieces worth reading. Anybody may send one byte at a time, signed in
 * or not, and each piece takes hundreds of times its own room, and a walk through all who read it.
 */
export class JoinedRequest extends IncomingMessage {
  private held: Buffer[] = []
  private heldBytes = 0

  override push(piece: Buffer | null): boolean {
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
