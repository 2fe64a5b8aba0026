/*
 * Draws a line chart, three percent bars and a line of formatted numbers and dates from fixed
 * samples. One bar gets null instead of a number, for a value not yet measured, which is not the
 * same as 0.
 */
import { Card } from '#ui/surfaces/Card.tsx';
import { displayCount, formatDate, formatEuro } from '#core/display/format.ts';
import { formatRelative } from '#core/display/relativeTime.ts';
import { LineChart } from '#ui/figures/LineChart.tsx';
import { PercentBar } from '#ui/figures/PercentBar.tsx';

/**
 * Months count from 0 in `Date.UTC`, so 2 is March: the first value falls on 1 March, the twelfth,
 * at index 11, on 12 March.
 */
const visits = [12, 18, 9, 24, 31, 28, 46, 40, 38, 57, 52, 73].map((value, index) => ({
  label: formatDate(Date.UTC(2026, 2, 1 + index), 'day'),
  value,
}));

/**
 * 7,200,000 ms are two hours. Read once, when the module loads: after an hour on the page, a new
 * render formats a moment three hours back.
 */
const twoHoursAgo = Date.now() - 7_200_000;

export function Figures() {
  return (
    <>
      <Card>
        <LineChart label="Visite al profilo" points={visits} />
      </Card>
      <Card className="flex flex-col gap-4">
        <PercentBar label="Profilo completo" value={72} />
        <PercentBar label="Risposte entro un giorno" value={96} tone="green" />
        <PercentBar label="Non ancora misurato" value={null} />
      </Card>
      <p className="text-muted">
        {formatEuro(1500)} · {displayCount(1050)} · {formatDate('2026-03-05T14:05', 'dateTime')} ·{' '}
        {formatRelative(twoHoursAgo)}
      </p>
    </>
  );
}
