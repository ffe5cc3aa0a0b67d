/*
 * Builds the browser app first and then serves that build, by default on port 4747.
 */
import { builtApp } from '../../host/built-app'
import { BROWSER_BUILD, buildBrowserApp } from '../builds'
import { runTask } from '../run'
import { serve } from '../serve'

await runTask(async () => {
  console.log('Building the browser app…')
  await buildBrowserApp()
  await serve(builtApp(BROWSER_BUILD), 4747)
})
