/** The keys of the data port's queries. */
export const qk = {
  runs: ['runs'],
  run: (id: string) => ['runs', id],
  reviews: ['reviews'],
  blocks: ['blocks'],
  block: (id: string) => ['blocks', id],
  graph: (id: string) => ['graph', id],
  nodes: ['nodes'],
  nodeHealth: (id: string) => ['nodes', id, 'healthz'],
  nodeLanes: (id: string) => ['nodes', id, 'lanes'],
  nodeTasks: (id: string) => ['nodes', id, 'tasks'],
  nodePresence: (id: string) => ['nodes', id, 'presence'],
}

/** What the keys below begin with, all of one machine. */
export const machineKey = (node: string) => ['pult', node]

/** The keys of what is read from a machine through the relay. */
export const qkPult = {
  workspaces: (node: string) => [...machineKey(node), 'workspaces'],
  sessions: (node: string) => [...machineKey(node), 'sessions'],
  shells: (node: string, workspace: string) => [...machineKey(node), 'shells', workspace],
  approvals: (node: string) => [...machineKey(node), 'approvals'],
  runs: (node: string) => [...machineKey(node), 'runs'],
  run: (node: string, id: string) => [...machineKey(node), 'runs', id],
  project: (node: string, workspace: string) => [...machineKey(node), 'project', workspace],
  file: (node: string, workspace: string, path: string) => [...machineKey(node), 'file', workspace, path],
  map: (node: string, workspace: string) => [...machineKey(node), 'map', workspace],
}
