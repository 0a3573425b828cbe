import { NotYetScreen } from '../src/shell/NotYetScreen'

export default function FeedbackRoute() {
  return <NotYetScreen name="feedback.title" />
}
