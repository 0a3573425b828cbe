import { useNodes } from '../../data/portQueries'
import { useT } from '../../languages/useT'
import { type GatewayAction, machineLabel } from '../gatewayAction'
import { Fact, Facts, RunBlock, SmallCaps } from './cardPieces'

interface ActionFactsProps {
  action: GatewayAction
  fromGateway: boolean
  compact?: boolean
}

/** All that a gateway action says of itself. */
export function ActionFacts({ action, fromGateway, compact }: ActionFactsProps) {
  const t = useT()
  const machine = machineLabel(action.deviceId, useNodes().data, t('ht.cloudMachine'))
  return (
    <Facts>
      <Fact
        compact={compact}
        label={t('ht.who')}
        value={t(fromGateway ? 'ht.who.gateway' : 'ht.who.agent')}
      />
      <Fact compact={compact} label={t('ht.where')} value={machine} />
      <Fact compact={compact} label={t('ht.project')} value={action.project} />
      <Fact compact={compact} mono label="agent" value={action.agent} />
      <Fact compact={compact} mono label={t('ht.session.label')} value={action.session} />
      <Fact compact={compact} mono label={t('ht.folder')} value={action.folder} />
      {action.extra.map(({ key, value }) => (
        <Fact key={key} compact={compact} mono label={key} value={value} />
      ))}
      {action.run !== undefined && (
        <>
          <SmallCaps>{t('ht.what')}</SmallCaps>
          <RunBlock text={action.run} compact={compact} />
        </>
      )}
    </Facts>
  )
}
