/*
 * Draws one chip for each work path and reports the id of a pressed one, keeping no selection of
 * its own.
 */
import { Chip } from '#ui/marks/Chip.tsx';
import { FlashIcon } from '#ui/icons.ts';
import { type WorkPath, workPaths } from '../discovery/workPaths.records.ts';

interface WorkPathButtonsProps {
  /**
   * Undefined leaves every chip unselected. The caller must pass the new id back here, or the
   * pressed chip stays unmarked.
   */
  value: WorkPath['id'] | undefined;
  onChange(id: WorkPath['id']): void;
  disabled?: boolean;
}

export function WorkPathButtons({ value, onChange, disabled }: WorkPathButtonsProps) {
  return (
    <div role="group" aria-label="Percorso" className="ql-scroller flex gap-2">
      {workPaths.map(({ id, label }) => (
        <Chip
          key={id}
          selected={id === value}
          icon={id === 'flash' ? FlashIcon : undefined}
          disabled={disabled}
          onClick={() => onChange(id)}
        >
          {label}
        </Chip>
      ))}
    </div>
  );
}
