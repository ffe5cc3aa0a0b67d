/** Cuts a text into pieces of `size` UTF-16 units; a piece takes one more rather than end in half a character. */
export function* pieces(text: string, size: number): Generator<string> {
  for (let start = 0; start < text.length; ) {
    let end = start + size
    if ((text.codePointAt(end - 1) ?? 0) > 0xffff) end += 1
    yield text.slice(start, end)
    start = end
  }
}
