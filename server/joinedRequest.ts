import { IncomingMessage } from 'node:http'
import type { Socket } from 'node:net'

/** Small pieces are collected until they have this many bytes together. */
const JOINED_BYTES = 16 * 1024
/**
 * A connection is closed if a single read from it contains more pieces than this. Node reads up to 64 KB at a time, so
 * these pieces are shorter than 130 bytes on average. Only an attacker sends that many tiny pieces.
 */
const MAX_PIECES = 500

/**
 * A request that joins the small pieces of its body. Anybody can send a few bytes at a time, even without signing in.
 * Each piece takes hundreds of times its size in memory and is processed separately, so an attacker could overload the
 * server.
 */
export class JoinedRequest extends IncomingMessage {
  /** Node's types leave out the parser. */
  declare socket: Socket & { parser?: { remove(): void } }
  private pendingPieces: Buffer[] = []
  private pendingBytes = 0

  override push(piece: Buffer | null): boolean {
    if (piece === null) {
      if (this.pendingBytes > 0) this.handOn()
      return super.push(null)
    }
    if (countReceivedPieces(this.socket) > MAX_PIECES) {
      this.destroy()
      // Closing a connection doesn't stop Node from parsing the rest of what it has read.
      this.socket.parser?.remove()
      return false
    }
    this.pendingPieces.push(piece)
    this.pendingBytes += piece.length
    const isWaiting = this.pendingBytes < JOINED_BYTES && this.pendingPieces.length < MAX_PIECES
    return isWaiting || this.handOn()
  }

  private handOn(): boolean {
    const whole =
      this.pendingPieces.length === 1 ? this.pendingPieces[0] : Buffer.concat(this.pendingPieces)
    this.pendingPieces = []
    this.pendingBytes = 0
    return super.push(whole)
  }
}

const latestReads = new WeakMap<Socket, { bytesRead: number; pieces: number }>()

/** Counts the pieces in the latest read from a connection. They may belong to several requests. */
function countReceivedPieces(socket: Socket): number {
  const { bytesRead } = socket
  const latest = latestReads.get(socket)
  if (latest?.bytesRead === bytesRead) return ++latest.pieces
  latestReads.set(socket, { bytesRead, pieces: 1 })
  return 1
}

/**
 * Makes Node pass all pieces of a body to `JoinedRequest.push`, which counts them. Otherwise Node
 * discards the body of a request that is answered before anything has read it, for example because
 * the sender isn't signed in.
 */
export function countUnreadPieces(request: IncomingMessage): void {
  if (request.headers['transfer-encoding'] !== undefined) request.read(0)
}
