/** Reading what agents write and telling them what to design, under one import, for other front ends. */

export * from '@corvane/core/agents/lineReader'
export * from '@corvane/core/agents/unitPrompts'
export * from '@corvane/core/walk/contextPacket'
export * from '@corvane/core/walk/generation'
export * from '@corvane/core/walk/mapWalk'
export * from '@corvane/core/walk/walkBudget'
export * from '@corvane/core/walk/walkGraphs'
