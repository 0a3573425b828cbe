import { block, fields, filled, oneOf, or, readJson, text, where } from '@corvane/core/read'
import { create } from 'zustand'
import { useNodeStore } from '../data/nodeStore'
import { shareNodeChoice } from '../data/preferredNode'
import { DEFAULT_LOCAL_MODEL } from '../models/builtInModels'
import { isLocalModelId } from '../models/catalogue'
import { selectLocalModel, setLocalLLMActive } from '../models/localLLM'
import { secureStore } from '../platform/storage/secureStore'
import { DEFAULT_CLOUD_MODEL, NODE_CHAT_MODELS, type NodeProvider, WHERE_PROVIDERS } from './chatModels'

const KEY = 'corvane.chat.execution.v1'

/** With "auto" and "cloud" another place may answer when the first cannot; with the others, none does. */
export type ChatTarget = 'auto' | 'phone' | 'node' | 'cloud'

/** Where the mascot's answers are made, and with which model. */
export interface ChatExecution {
  /** Null while the chat has no machine of its own. */
  nodeId: string | null
  workspaceId: string | null
  target: ChatTarget
  cloudModel: string
  nodeProvider: NodeProvider
  nodeModel: string
  /** Answers of the phone's model may search the web. */
  onlineSearch: boolean
  phoneModel: string
}

export interface ChatExecutionStore extends ChatExecution {
  /** The stored record has been read, or a chat's record was put in its place. */
  hydrated: boolean
  setTarget(target: ChatTarget): void
  setComputer(nodeId: string): void
  setWorkspace(workspaceId: string | null): void
  setCloudModel(id: string): void
  /** Without a model, the tool's first. */
  setNodeChoice(provider: NodeProvider, model?: string): void
  setOnlineSearch(on: boolean): void
  setPhoneModel(id: string): void
}

/** Reads a saved record. Each field that is missing or not valid gets its default. */
export const executionOf: (saved: unknown) => ChatExecution = block({
  nodeId: or(text, null),
  workspaceId: or(text, null),
  target: or(oneOf('auto', 'phone', 'node', 'cloud'), 'auto'),
  cloudModel: or(filled, DEFAULT_CLOUD_MODEL),
  nodeProvider: or(oneOf(...WHERE_PROVIDERS), 'claude'),
  nodeModel: or(filled, 'sonnet'),
  onlineSearch: (value) => value !== false,
  phoneModel: or(where(text, isLocalModelId), DEFAULT_LOCAL_MODEL),
})

const usesPhone = (target: ChatTarget) => target === 'phone' || target === 'auto'

export const useChatExecution = create<ChatExecutionStore>()(() => ({
  ...executionOf(null),
  hydrated: false,
  setTarget(target) {
    setLocalLLMActive(usesPhone(target))
    change({ target })
  },
  setComputer(nodeId) {
    change({ nodeId, workspaceId: null })
    useNodeStore.getState().select(nodeId)
    shareNodeChoice(nodeId)
  },
  setWorkspace: (workspaceId) => change({ workspaceId }),
  setCloudModel: (cloudModel) => change({ cloudModel }),
  setNodeChoice: (nodeProvider, nodeModel = NODE_CHAT_MODELS[nodeProvider][0].id) =>
    change({ nodeProvider, nodeModel }),
  setOnlineSearch: (onlineSearch) => change({ onlineSearch }),
  setPhoneModel(phoneModel) {
    change({ phoneModel })
    void selectLocalModel(phoneModel)
  },
}))

export function getChatExecution(): ChatExecution {
  const { nodeId, workspaceId, target, cloudModel, nodeProvider, nodeModel, onlineSearch, phoneModel } =
    useChatExecution.getState()
  return { nodeId, workspaceId, target, cloudModel, nodeProvider, nodeModel, onlineSearch, phoneModel }
}

function change(changes: Partial<ChatExecution>): void {
  useChatExecution.setState(changes)
  secureStore.write(KEY, JSON.stringify(getChatExecution())).catch(() => undefined)
}

/** Puts a chat's saved record back, and brings the selected machine and the phone's model in step with it. */
export function restoreChatExecution(saved: unknown): void {
  const execution = executionOf(saved)
  useChatExecution.setState({ ...execution, hydrated: true })
  useNodeStore.getState().select(execution.nodeId)
  setLocalLLMActive(usesPhone(execution.target))
  void selectLocalModel(execution.phoneModel)
}

async function hydrate(): Promise<void> {
  const stored = readJson((await secureStore.read(KEY).catch(() => null)) ?? '', fields)
  // A chat was opened meanwhile, and its own record holds.
  if (useChatExecution.getState().hydrated) return
  if (!stored) return useChatExecution.setState({ hydrated: true })
  const [first] = NODE_CHAT_MODELS[executionOf(stored).nodeProvider]
  restoreChatExecution({ ...stored, nodeModel: filled(stored.nodeModel) ?? first.id })
}

void hydrate()

// A machine chosen anywhere in the app moves the chat, if the chat has one of its own.
useNodeStore.subscribe(({ selectedNodeId }) => {
  const { nodeId } = useChatExecution.getState()
  if (selectedNodeId && nodeId !== null && selectedNodeId !== nodeId) {
    change({ nodeId: selectedNodeId, workspaceId: null })
  }
})

const COMPUTER_WORK = [
  /на\s+(?:маке|mac|компьютере|ноут)/i,
  /on\s+(?:my\s+)?mac/i,
  /в\s+(?:репозитории|проекте|терминале)/i,
  /(?:измени|открой|прочитай|создай|запусти|собери|задеплой|закоммить|запушь)\s+(?:файл|проект|тест|сборк|код|команд)/i,
]

/** Whether a message calls for work on the person's computer. */
export const autoPrefersComputer = (message: string): boolean =>
  COMPUTER_WORK.some((words) => words.test(message))
