import { FILE_AREAS, FileError, type FilePath, type Location } from './types'

function isPlainName(name: string): boolean {
  return name !== '' && name !== '.' && name !== '..' && !name.includes('\\') && !name.includes('\0')
}

/** Splits a path into its names, and refuses every path that could lead out of its area. */
export function locate(path: FilePath): Location {
  const [first, ...names] = path.split('/')
  const area = FILE_AREAS.find((known) => known === first)
  if (!area || !names.every(isPlainName)) throw new FileError('invalid-path', path)
  return [area, ...names]
}

export function parentOf([area, ...names]: Location): Location {
  return [area, ...names.slice(0, -1)]
}

export function nameOf(location: Location): string {
  return location.at(-1) ?? location[0]
}
