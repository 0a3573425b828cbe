import type { ComponentType } from 'react'
import type { SandboxViewProps } from './types'

/** A browser cannot give the page an origin of its own. */
export const SandboxView: ComponentType<SandboxViewProps> | null = null
