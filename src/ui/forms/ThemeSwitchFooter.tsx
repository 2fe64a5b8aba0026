/*
 * Offers a button that changes between light and dark, a second one that follows the device, and a
 * small tile with the build. The theme state lives in `useTheme`; this code only reads it and
 * calls its two actions. The tile loads its own text once after mounting.
 */
import { useEffect, useState } from 'react';
import { buildInfo } from '#core/release/buildInfo.ts';
import { useTheme } from '#core/page/theme.tsx';
import { Button } from '#ui/commands/Button.tsx';
import { cx } from '#ui/cx.ts';
import { DarkIcon, LightIcon } from '#ui/icons.ts';

const tile = 'rounded-lg border border-line bg-surface py-2 text-left';

export function ThemeSwitchFooter() {
  const { theme, preference, toggleTheme, useSystemTheme: followDevice } = useTheme();
  // `theme` is what is drawn, while `preference` may be "system". Both are needed: the page can be
  // dark because the device is.
  const dark = theme === 'dark';
  const followsDevice = preference === 'system';
  const Icon = dark ? DarkIcon : LightIcon;
  return (
    <div className="flex flex-col gap-1">
      <div className="grid grid-cols-[1fr_76px] gap-2">
        <button
          type="button"
          aria-label={dark ? 'Attiva modalità chiara' : 'Attiva modalità scura'}
          onClick={toggleTheme}
          className={cx(tile, 'ql-press flex items-center gap-3 px-3')}
        >
          <Icon className="text-accent" />
          <span className="min-w-0 grow">
            <span className="block text-xs text-muted">Modalità</span>
            <span className="block font-semibold">{dark ? 'Scura' : 'Chiara'}</span>
          </span>
          <SwitchDrawing on={dark} />
        </button>
        <BuildTile />
      </div>
      <Button variant="plain" size="sm" aria-pressed={followsDevice} onClick={followDevice}>
        Automatico (dispositivo){followsDevice && ' · Attivo'}
      </Button>
    </div>
  );
}

/**
 * Only a picture: the button around it has the action and the name. The knob moves by 1rem, which
 * is the 2.5rem track less 0.25rem of padding and the 1.25rem knob.
 */
function SwitchDrawing({ on }: { on: boolean }) {
  return (
    <span
      className={cx(
        'flex h-6 w-10 shrink-0 rounded-full p-0.5 transition-colors duration-200',
        on ? 'bg-accent' : 'bg-field',
      )}
    >
      <span
        className={cx(
          'size-5 rounded-full bg-surface transition-transform duration-200 ease-out',
          on && 'translate-x-4',
        )}
      />
    </span>
  );
}

function BuildTile() {
  // The dash holds the place until the build is known, so the tile does not change its shape.
  const [label, setLabel] = useState({ caption: 'Build', value: '—' });
  useEffect(() => {
    // Cleared on unmount, so an answer that comes later sets no state. Under StrictMode the first
    // of two runs is dropped in the same way.
    let live = true;
    const show = async () => {
      // A native application shows its build. On the web it is the first eight characters of the
      // commit, so "0123456789" becomes "01234567"; a local or empty commit leaves the dash.
      const { native, build, commit } = await buildInfo.getInfo();
      if (!live) return;
      if (native) setLabel({ caption: 'Build', value: build });
      else
        setLabel({ caption: 'Web', value: commit === 'local' ? '—' : commit.slice(0, 8) || '—' });
    };
    void show();
    return () => {
      live = false;
    };
  }, []);
  // The visible value may be cut off by `truncate`, and the title shows it whole.
  return (
    <div title={label.value} className={cx(tile, 'px-2')}>
      <span className="block text-xs text-muted">{label.caption}</span>
      <span className="block truncate font-mono text-2xs leading-5">{label.value}</span>
    </div>
  );
}
