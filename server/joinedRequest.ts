import { IncomingMessage } from 'node:http'

const JOINED_BYTES = 16 * 1024
/** A connection is closed if its request arrives in more pieces than this and they are tiny on average. */
const MAX_TINY_PIECES = 1000
const TINY_BYTES = 128

/**
 * A request that joins the small pieces of its body. Anybody can send a few bytes at a time, even without signing in.
 * Each piece takes hundreds of times its size in memory and is processed separately. No honest client sends thousands
 * of tiny pieces.
 */
export class JoinedRequest extends IncomingMessage {
  private held: Buffer[] = []
  private heldBytes = 0
  private pieces = 0
  private bytes = 0

  override push(piece: Buffer | null): boolean {
    // Pieces that arrived before the connection was closed still get here.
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
 * Makes sure that all pieces are counted. If a request is answered before anything has read its body, for example
 * because nobody is signed in, Node discards the body without passing on its pieces.
 */
export function countUnreadPieces(request: IncomingMessage): void {
  if (request.headers['transfer-encoding'] !== undefined) request.read(0)
}
