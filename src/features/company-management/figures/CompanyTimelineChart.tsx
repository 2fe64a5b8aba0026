import { formatDate } from '#core/display/format.ts';
import { LineChart } from '#ui/figures/LineChart.tsx';
import { insightEventLabels, type TimelineDay } from './analytics.records.ts';

/** "05 mar". At noon, no time zone moves the day. */
const formatDayMonth = (date: string) =>
  formatDate(`${date}T12:00:00`, 'dayMonth').replace(/^\d\b/, '0$&');

/** One chart each: beside the visits, the few requests would lie flat on the axis. */
export default function CompanyTimelineChart({ timeline }: { timeline: readonly TimelineDay[] }) {
  const points = (name: 'profile_views' | 'interests') =>
    timeline.map((day) => ({ label: formatDayMonth(day.date), value: day[name] }));
  return (
    <div className="grid gap-6 md:grid-cols-2">
      <LineChart label={insightEventLabels.profile_view} points={points('profile_views')} />
      <LineChart label={insightEventLabels.inbound_request_created} points={points('interests')} />
    </div>
  );
}
