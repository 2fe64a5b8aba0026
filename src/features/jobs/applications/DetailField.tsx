import type { ReactNode } from 'react';

/** One fact in a `<dl>`; nothing where it is not known. */
export function DetailField({ label, value }: { label: string; value: ReactNode }) {
  if (!value) return null;
  return (
    <div className="min-w-0">
      <dt className="text-xs text-muted">{label}</dt>
      <dd className="text-sm font-bold wrap-anywhere">{value}</dd>
    </div>
  );
}
