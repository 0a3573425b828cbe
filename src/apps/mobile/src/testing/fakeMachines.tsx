import type { NodeRecord } from '@corvane/core/machines/nodes'
import type { ReactElement } from 'react'
import { createFixtureAdapter } from '../data/demo/demoAdapter'
import { setDataPort } from '../data/port/currentPort'
import type { DataPort } from '../data/port/dataPort'
import { draw } from './draw'

// Screens over a port whose machines the test makes up.

export const machine = (id: string, fields: Partial<NodeRecord> = {}): NodeRecord => ({
  id,
  createdAt: 0,
  online: false,
  ...fields,
})

/** The operation that lists these machines. */
export const list = (...devices: NodeRecord[]) => ({ list: async () => ({ devices, elsewhere: [] }) })

export function drawOver(nodes: Partial<DataPort['nodes']>, screen: ReactElement): void {
  const port = createFixtureAdapter()
  setDataPort({ ...port, nodes: { ...port.nodes, ...nodes } })
  draw(screen)
}
