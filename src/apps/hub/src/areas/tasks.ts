/*
 * Keeps requests for machines and hands them over one at a time while the machine is online and
 * approved. A request enters as a queued task, through the post or a retry, and each time the
 * queue is started without waiting for it. The queue moves a task to running and then to done or
 * failed, and tells the watchers at every step. The status field is the only lock: it keeps two
 * runs from working on one machine and a started task from being cancelled.
 */
import { failureText } from '@corvane/core/failureText'
import type { NodeTask } from '@corvane/core/machines/nodes'
import type { Area } from '../area'
import { findMachine, needApproved, tellWatchers } from '../fleet'
import { bodyOf, HttpError, noContent, textOf } from '../http'
import type { Hub } from '../hub'
import { type Machine, perWorld, type World } from '../world'

interface Task extends NodeTask {
  machineId: string
  body: string
}

/**
 * One list holds the tasks of all the machines in a world, so each lookup has to compare the
 * machine's id as well.
 */
const tasksOf = perWorld(() => [] as Task[])

/** Sends a machine the requests that were left for it, one after the other, as long as it is online. */
export async function runQueue(hub: Hub, world: World, machine: Machine): Promise<void> {
  // This is a function because the machine can go offline or lose its approval while a task is
  // awaited; the loop asks again before each task.
  const isThere = () => machine.presence === 'online' && machine.status === 'approved'
  const first = (status: Task['status']) =>
    tasksOf(world).find((one) => one.machineId === machine.id && one.status === status)
  // A running task means that another call is already in the loop. That call will also reach tasks
  // added meanwhile, as it searches the list anew after each one.
  if (first('running')) return
  for (let task = first('queued'); task && isThere(); task = first('queued')) {
    // The status changes before the first await, so a second call that comes in during the wait
    // sees it and returns.
    task.status = 'running'
    tellWatchers(hub, world, machine, 'task.running')
    try {
      const answer = await hub.runnerOf(world, machine).handle({
        method: task.method,
        path: task.path,
        headers: new Headers({ 'content-type': 'application/json' }),
        body: new TextEncoder().encode(task.body),
        signal: new AbortController().signal,
      })
      task.status = answer.ok ? 'done' : 'failed'
      // A failed answer is read for its message. The body of a good one is not needed and is
      // cancelled instead of being left unread.
      if (!answer.ok) task.error = await messageOf(answer)
      else await answer.body?.cancel()
    } catch (failure) {
      // A throw fails this task alone, and the loop goes on to the next one.
      task.status = 'failed'
      task.error = failureText(failure)
    }
    tellWatchers(hub, world, machine, `task.${task.status}`)
  }
}

/** Work that is left for machines that are off the air. */
export function tasks(hub: Hub) {
  // The request's body and the machine's id stay out of what the app gets.
  const describeTask = ({ body: _body, machineId: _machineId, ...task }: Task) => task
  const findTask = (world: World, machine: Machine, id: string | undefined) => {
    const task = tasksOf(world).find((one) => one.id === id && one.machineId === machine.id)
    if (!task) throw new HttpError(404, 'task_not_found', 'No such task on this machine.')
    return task
  }
  const queue = (world: World, machine: Machine, fields: Omit<Task, 'id' | 'status' | 'createdAt'>) => {
    if (machine.status === 'revoked') needApproved(machine)
    const task: Task = { id: hub.makeId('task'), ...fields, createdAt: world.now(), status: 'queued' }
    tasksOf(world).push(task)
    // This says whether the machine could take tasks at this moment, not that the task was carried
    // out.
    const delivered = machine.presence === 'online' && machine.status === 'approved'
    // This has to come before the queue starts, because runQueue may report the task as running
    // before it returns.
    tellWatchers(hub, world, machine, 'task.queued')
    // The answer does not wait for the work. If the machine is free and reachable, the task
    // already reads "running" in it.
    void runQueue(hub, world, machine)
    return Response.json({ task: describeTask(task), delivered })
  }

  return {
    routes: {
      'GET /api/nodes/:id/tasks': (call, me) => {
        const machine = findMachine(me, call.params.id)
        const tasks = tasksOf(me.world).filter((one) => one.machineId === machine.id)
        return Response.json({ tasks: tasks.map(describeTask) })
      },

      'POST /api/nodes/:id/tasks': async (call, me) => {
        const machine = findMachine(me, call.params.id)
        const fields = await bodyOf(call)
        const path = textOf(fields.path)
        if (!path.startsWith('/')) throw new HttpError(400, 'bad_task', 'A task needs a path on the machine.')
        return queue(me.world, machine, {
          machineId: machine.id,
          method: textOf(fields.method) || 'POST',
          path,
          body: textOf(fields.body),
          note: textOf(fields.note),
          kind: textOf(fields.kind) || undefined,
        })
      },

      'DELETE /api/nodes/:id/tasks/:task': (call, me) => {
        const machine = findMachine(me, call.params.id)
        const task = findTask(me.world, machine, call.params.task)
        // Once the request is with the machine it is not called back, so a cancel must come while
        // the task is queued.
        if (task.status !== 'queued')
          throw new HttpError(409, 'task_started', 'That task has already started.')
        task.status = 'cancelled'
        tellWatchers(hub, me.world, machine, 'task.cancelled')
        return noContent()
      },

      'POST /api/nodes/:id/tasks/:task/retry': async (call, me) => {
        const task = findTask(me.world, findMachine(me, call.params.id), call.params.task)
        if (task.status === 'queued' || task.status === 'running') {
          throw new HttpError(409, 'task_open', 'That task has not ended yet.')
        }
        // The task is looked up on the machine in the path, but may be sent to another one named
        // in the body.
        const target = findMachine(me, textOf((await bodyOf(call)).deviceId) || call.params.id)
        const { method, path, body, note, kind } = task
        // The old task stays in the list with its outcome; the retry is a new task with its own id
        // and no error.
        return queue(me.world, target, { machineId: target.id, method, path, body, note, kind })
      },
    },
  } satisfies Area
}

/**
 * Prefers the answer's message, then its error: {"error":"busy"} gives "busy". Text that is no
 * JSON, such as an HTML page with status 502, gives "http_502".
 */
async function messageOf(answer: Response): Promise<string> {
  const text = await answer.text()
  try {
    const { message, error } = JSON.parse(text)
    return textOf(message) || textOf(error) || `http_${answer.status}`
  } catch {
    return `http_${answer.status}`
  }
}
