export { type FakeModels, type FakeModelsOptions, startFakeModels } from './fake-models'
export { type Fault, type Pause, type Refusal, silence, stall } from './faults'
export type { ListedModel } from './protocol'
export type { Ending, ProtocolName, RecordedRequest } from './recorded-request'
export {
  type Answer,
  type Finish,
  image,
  type Part,
  type Reply,
  reasoning,
  TINY_PNG,
  toolCall,
  type Usage,
} from './reply'
