/*
 * Runs the type and lint checks alone and sets the exit code.
 */
import { Steps } from '../steps'

const steps = new Steps()
await steps.checks()
steps.finish()
