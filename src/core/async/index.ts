export { KeyedQueue } from './keyed-queue'
export { setUpOnce } from './set-up-once'
export { sleep } from './sleep'
export { type Readable, Store } from './store'
