/*
 * Runs the flow tests, narrowed by the arguments if there are some.
 */
import { Steps } from '../steps'

const steps = new Steps()
await steps.flows(process.argv.slice(2))
steps.finish()
