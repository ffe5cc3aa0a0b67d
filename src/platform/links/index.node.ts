import { createWebLinks } from './web-links'

/** A test reads this. */
export const openedLinks: string[] = []

export const links = createWebLinks((url) => openedLinks.push(url))
