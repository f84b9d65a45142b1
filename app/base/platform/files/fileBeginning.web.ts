export async function readBeginning(address: string, length: number): Promise<Uint8Array> {
  const file = await (await fetch(address)).blob()
  return new Uint8Array(await file.slice(0, length).arrayBuffer())
}
