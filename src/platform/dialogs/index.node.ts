// A test reads `dialogToDraw` and answers it, as the kit does in the browser.
export { dialogs, dialogToDraw } from './drawn-dialogs'
