/*
 * Runs checks, unit tests, flows and the phone bundles side by side, then prints one total.
 */
import { buildPhoneApps } from '../builds'
import { Steps } from '../steps'

const steps = new Steps()
await Promise.all([steps.checks(), steps.unitTests(), steps.flows(), steps.step('phone bundles', buildPhoneApps)])
steps.finish()
