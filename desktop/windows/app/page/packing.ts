type Bytes = Uint8Array<ArrayBuffer>;

export interface Packed {
  text: string;
  bytes: Bytes[];
  size: number;
}
export interface Packing {
  pack(value: unknown): Packed;
  /** For short values: one text, the bytes in base64 behind the line breaks. */
  toText(packed: Packed): string;
  fromText(text: string): unknown;
  /** For long ones: pieces that lie one after another in a file. */
  toPieces(packed: Packed): Bytes[];
  fromPieces(pieces: Bytes[]): unknown;
}

/**
 * Plain data on its way between page and main process. It keeps what JSON loses: bytes, undefined and numbers
 * that are none. Such a value travels as a record with the key "~". Runs in pages too.
 */
export function packing(): Packing {
  const MARK = '~';
  const CHUNK = 0x8000;
  /** A text of this length is faster as bytes than as JSON. */
  const LONG_TEXT = 500_000;
  type Data = Record<string, unknown>;

  function pack(value: unknown): Packed {
    const bytes: Bytes[] = [];
    const text = JSON.stringify(mark(value, bytes));
    return { text, bytes, size: bytes.reduce((sum, part) => sum + part.length, text.length) };
  }

  /** Copies only what has something to mark within. */
  function mark(value: unknown, bytes: Bytes[]): unknown {
    if (value === undefined) return { [MARK]: 'undefined' };
    if (typeof value === 'number')
      return Number.isFinite(value) ? value : { [MARK]: 'number', is: `${value}` };
    if (typeof value === 'function' || typeof value === 'symbol' || typeof value === 'bigint') {
      throw new TypeError(`A ${typeof value} can't be sent`);
    }
    if (typeof value === 'string' && value.length >= LONG_TEXT && value.isWellFormed()) {
      bytes.push(new TextEncoder().encode(value));
      return { [MARK]: 'text' };
    }
    if (value === null || typeof value !== 'object') return value;
    if (value instanceof ArrayBuffer || ArrayBuffer.isView(value)) {
      const part = ArrayBuffer.isView(value)
        ? new Uint8Array(value.buffer as ArrayBuffer, value.byteOffset, value.byteLength)
        : new Uint8Array(value);
      bytes.push(part);
      return { [MARK]: 'bytes' };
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

  function unpack(text: string, bytes: Bytes[]): unknown {
    const value: unknown = JSON.parse(text);
    return text.includes(`"${MARK}"`) ? unmark(value, bytes.values()) : value;
  }

  /** Meets the marks in the order in which they were made. */
  function unmark(value: unknown, bytes: Iterator<Bytes>): unknown {
    if (value === null || typeof value !== 'object') return value;
    const data = value as Data;
    if (!(MARK in data)) return unmarkWithin(data, bytes);
    if (data[MARK] === 'undefined') return undefined;
    if (data[MARK] === 'number') return Number(data.is);
    if (data[MARK] === 'bytes') return bytes.next().value;
    if (data[MARK] === 'text')
      return new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes.next().value);
    return unmarkWithin(data.is as Data, bytes);
  }

  function unmarkWithin(data: Data, bytes: Iterator<Bytes>): Data {
    for (const key of Object.keys(data)) data[key] = unmark(data[key], bytes);
    return data;
  }

  function toBase64(bytes: Uint8Array): string {
    let characters = '';
    for (let start = 0; start < bytes.length; start += CHUNK) {
      characters += String.fromCharCode(...bytes.subarray(start, start + CHUNK));
    }
    return btoa(characters);
  }

  function fromBase64(text: string): Bytes {
    const characters = atob(text);
    const bytes = new Uint8Array(characters.length);
    for (let index = 0; index < bytes.length; index += 1) bytes[index] = characters.charCodeAt(index);
    return bytes;
  }

  return {
    pack,
    toText: ({ text, bytes }) => [text, ...bytes.map(toBase64)].join('\n'),
    fromText(whole) {
      const [text = '', ...parts] = whole.split('\n');
      return unpack(text, parts.map(fromBase64));
    },
    toPieces: ({ text, bytes }) => [new TextEncoder().encode(text), ...bytes],
    fromPieces: ([text, ...bytes]) => unpack(new TextDecoder().decode(text), bytes),
  };
}
