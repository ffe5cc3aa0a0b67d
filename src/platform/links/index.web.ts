/*
 * Opens links in a new tab that gets neither opener nor referrer.
 */
import { createWebLinks } from './web-links'

export const links = createWebLinks((url) => window.open(url, '_blank', 'noopener,noreferrer'))
