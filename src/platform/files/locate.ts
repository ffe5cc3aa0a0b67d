import { FILE_AREAS, FileError, type FilePath, type Location } from './types'

/** The phone's scratch folder. It lies among the documents: the system may empty the cache at any moment. */
export const PHONE_SCRATCH_FOLDER = '.nimbrel-temporary'

/** The phone keeps its scratch files and its databases here, so no platform lets a caller in. */
export function isReserved([area, folder = '']: Location): boolean {
  return area === 'documents' && [PHONE_SCRATCH_FOLDER, 'sqlite'].includes(folder.toLowerCase())
}

function isPlainName(name: string): boolean {
  return name !== '' && name !== '.' && name !== '..' && !name.includes('\\') && !name.includes('\0')
}

/** Splits a path into its names, and refuses every path that could lead out of its area. */
export function locate(path: FilePath): Location {
  const [first, ...names] = path.split('/')
  const area = FILE_AREAS.find((known) => known === first)
  if (!area || !names.every(isPlainName) || isReserved([area, ...names])) throw new FileError('invalid-path', path)
  return [area, ...names]
}

export function parentOf([area, ...names]: Location): Location {
  return [area, ...names.slice(0, -1)]
}

export function nameOf(location: Location): string {
  return location.at(-1) ?? location[0]
}
