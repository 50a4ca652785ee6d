export interface Packed {
  text: string;
  bytes: Uint8Array<ArrayBuffer>[];
  size: number;
}
export interface Packing {
  pack(value: unknown): Packed;
  /** For short values: one text, the bytes in base64 behind the line breaks. */
  toText(packed: Packed): string;
  fromText(text: string): unknown;
  /** For long ones: the pieces of a file. */
  toBody(packed: Packed): Uint8Array<ArrayBuffer>[];
  fromBody(body: Uint8Array<ArrayBuffer>): unknown;
}

/**
 * Plain data on its way between page and main process. It keeps what JSON loses: bytes, undefined and numbers
 * that are none. Such a value travels as a record with the key "~". Runs in pages too.
 */
export function packing(): Packing {
  const MARK = '~';
  const CHUNK = 0x8000;
  type Data = Record<string, unknown>;

  function pack(value: unknown): Packed {
    const bytes: Uint8Array<ArrayBuffer>[] = [];
    const text = JSON.stringify(mark(value, bytes));
    return { text, bytes, size: bytes.reduce((sum, part) => sum + part.length, text.length) };
  }

  /** Copies only what has something to mark within. */
  function mark(value: unknown, bytes: Uint8Array<ArrayBuffer>[]): unknown {
    if (value === undefined) return { [MARK]: 'undefined' };
    if (typeof value === 'number')
      return Number.isFinite(value) ? value : { [MARK]: 'number', is: `${value}` };
    if (typeof value === 'function' || typeof value === 'symbol' || typeof value === 'bigint') {
      throw new TypeError(`A ${typeof value} can't be sent`);
    }
    if (value === null || typeof value !== 'object') return value;
    if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) {
      const part = ArrayBuffer.isView(value)
        ? new Uint8Array(value.buffer as ArrayBuffer, value.byteOffset, value.byteLength)
        : new Uint8Array(value);
      bytes.push(part);
      return { [MARK]: 'bytes', length: part.length };
    }
    if (Array.isArray(value)) {
      let copy: unknown[] | undefined;
      for (let index = 0; index < value.length; index += 1) {
        const marked = mark(value[index], bytes);
        if (marked === value[index]) continue;
        copy ??= [...value];
        copy[index] = marked;
      }
      return copy ?? value;
    }
    let copy: Data | undefined;
    for (const [key, item] of Object.entries(value)) {
      const marked = mark(item, bytes);
      if (marked === item) continue;
      copy ??= { ...value };
      copy[key] = marked;
    }
    const record = copy ?? value;
    return MARK in record ? { [MARK]: 'record', is: record } : record;
  }

  function unpack(text: string, nextBytes: (length: number) => Uint8Array): unknown {
    const value: unknown = JSON.parse(text);
    return text.includes(`"${MARK}"`) ? unmark(value, nextBytes) : value;
  }

  function unmark(value: unknown, nextBytes: (length: number) => Uint8Array): unknown {
    if (value === null || typeof value !== 'object') return value;
    const data = value as Data;
    if (MARK in data) {
      if (data[MARK] === 'undefined') return undefined;
      if (data[MARK] === 'number') return Number(data.is);
      if (data[MARK] === 'bytes') return nextBytes(Number(data.length));
      return unmarkWithin(data.is as Data, nextBytes);
    }
    return unmarkWithin(data, nextBytes);
  }

  function unmarkWithin(data: Data, nextBytes: (length: number) => Uint8Array): Data {
    for (const key of Object.keys(data)) data[key] = unmark(data[key], nextBytes);
    return data;
  }

  function toBase64(bytes: Uint8Array): string {
    let characters = '';
    for (let start = 0; start < bytes.length; start += CHUNK) {
      characters += String.fromCharCode(...bytes.subarray(start, start + CHUNK));
    }
    return btoa(characters);
  }

  return {
    pack,
    toText: ({ text, bytes }) => [text, ...bytes.map(toBase64)].join('\n'),
    fromText(whole) {
      const [text = '', ...parts] = whole.split('\n');
      return unpack(text, () => Uint8Array.from(atob(parts.shift() ?? ''), (it) => it.charCodeAt(0)));
    },
    toBody({ text, bytes }) {
      const encoded = new TextEncoder().encode(text);
      const length = new Uint8Array(4);
      new DataView(length.buffer).setUint32(0, encoded.length);
      return [length, encoded, ...bytes];
    },
    fromBody(body) {
      const textEnd = 4 + new DataView(body.buffer, body.byteOffset).getUint32(0);
      let position = textEnd;
      return unpack(new TextDecoder().decode(body.subarray(4, textEnd)), (length) => {
        position += length;
        return body.slice(position - length, position);
      });
    },
  };
}
