export type Bytes = Uint8Array;

/** No picture or film has so many: taking apart a file of tiny ones would keep everybody waiting. */
export const mostParts = 20_000;

export const viewOf = (bytes: Bytes) =>
  new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);

/** Four letters name most parts of pictures, sounds and films. */
export const nameAt = (bytes: Bytes, at: number) =>
  String.fromCharCode(...bytes.subarray(at, at + 4));

export function isAt(bytes: Bytes, at: number, text: string): boolean {
  for (let index = 0; index < text.length; index += 1) {
    if (bytes[at + index] !== text.charCodeAt(index)) return false;
  }
  return true;
}

export const bytesOf = (text: string) => Uint8Array.from(text, (sign) => sign.charCodeAt(0));

export function joined(parts: readonly Bytes[]): Bytes {
  const whole = new Uint8Array(parts.reduce((size, part) => size + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}
