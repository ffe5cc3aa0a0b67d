export { dialogs, dialogToDraw } from './drawn-dialogs'
