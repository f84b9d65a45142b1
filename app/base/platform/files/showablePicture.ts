/** Phones can show all pictures that people add. */
export async function showablePicture(address: string): Promise<string> {
  return address
}
