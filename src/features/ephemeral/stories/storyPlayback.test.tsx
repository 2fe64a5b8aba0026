import { act, fireEvent, render, renderHook, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { compareClocks } from '#core/data/backendClock.ts';
import { storyRow } from '../adapter/content.fixtures.ts';
import { type ContentRow, toStoryRecord } from '../adapter/content.records.ts';
import { StoryMusicPlayer } from './StoryMusicPlayer.tsx';
import { StorySlide } from './StorySlide.tsx';
import {
  groupHighlights,
  isClosingSwipe,
  nextPosition,
  previousPosition,
  storyDisplayMs,
} from './storyPlayback.records.ts';
import { useStoryGestures } from './useStoryGestures.ts';
import { useUnexpired } from './useUnexpired.ts';

vi.mock('../runtime/useEphemeralMediaUrl.ts', () => ({
  useEphemeralMediaUrl: ({ media_type }: ContentRow) => ({
    url: 'https://files.test/story',
    type: media_type,
  }),
}));

const story = (n: number, more: Partial<ContentRow> = {}) => toStoryRecord(storyRow(n, more));
const music = { track_id: 'vesk_music_promotion', start: 30, volume: 0.5 } as const;
const pass = (ms: number) => act(() => void vi.advanceTimersByTime(ms));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it.each([
  [{}, null, 7000],
  [{}, 0.5, 1200],
  [{}, Infinity, 7000],
  [{ audio: music }, 5, 15_000],
])('shows %o with a video of %s s for %i ms', (presentation, seconds, ms) => {
  expect(storyDisplayMs(story(1, { presentation }), seconds)).toBe(ms);
});

it('steps across authors, and not beyond the ends', () => {
  const groups = [{ stories: [story(1), story(2)] }, { stories: [story(3)] }];
  expect(nextPosition(groups, { group: 0, index: 1 })).toEqual({ group: 1, index: 0 });
  expect(nextPosition(groups, { group: 1, index: 0 })).toBeNull();
  expect(previousPosition(groups, { group: 1, index: 0 })).toEqual({ group: 0, index: 1 });
  expect(previousPosition(groups, { group: 0, index: 0 })).toEqual({ group: 0, index: 0 });
  expect([isClosingSwipe(-84, 96), isClosingSwipe(85, 96)]).toEqual([true, false]);
});

it('lets a story leave at its end, and brings back what left while the clock was in doubt', () => {
  const day = 24 * 3_600_000;
  const now = Date.now();
  const stories = [story(1)];
  const comeBack = () => act(() => void document.dispatchEvent(new Event('visibilitychange')));
  vi.setSystemTime(now - day);
  compareClocks(now - day, now);
  const { result } = renderHook(() => useUnexpired(stories));
  expect(result.current).toHaveLength(1);
  // Put right under the open page, the clock is compared again with the next token.
  vi.setSystemTime(now);
  comeBack();
  compareClocks(now, now + 1);
  comeBack();
  expect(result.current).toHaveLength(1);
  pass(3_600_001);
  expect(result.current).toHaveLength(0);
});

it('counts a view after 700 ms whatever renders meanwhile, and its clock stands while paused', () => {
  const overlay = { id: 't', type: 'text', content: 'Ciao', x: 0.5, y: 0.5, scale: 1, size: 120 };
  const shown = story(1, {
    presentation: {
      filter_id: 'bw',
      media_transform: { x: 0.5, y: 0.5, scale: 2, rotation: 0 },
      overlays: [{ ...overlay, bold: false, style: { weight: 700, color: '#ff0000' } }],
    },
  });
  const told: string[] = [];
  const slide = (isPlaying: boolean) => (
    <StorySlide
      story={shown}
      isPlaying={isPlaying}
      onProgress={() => {}}
      onShown={() => {}}
      onSeen={() => told.push('seen')}
      onEnd={() => told.push('end')}
    />
  );
  const { rerender } = render(slide(true));
  const picture = screen.getByAltText('Story');
  fireEvent.load(picture);
  expect(picture.getAttribute('style')).toMatch(/grayscale\(1\).*scale\(2\)/);
  expect(screen.getByText('Ciao').style).toMatchObject({ fontSize: '72px', fontWeight: '400' });
  pass(650);
  rerender(slide(false));
  expect(told).toEqual([]);
  pass(50);
  expect(told).toEqual(['seen']);
  pass(20_000);
  rerender(slide(true));
  pass(6300);
  pass(120);
  expect(told).toEqual(['seen']);
  pass(120);
  expect(told).toEqual(['seen', 'end']);
});

it('waits with a video that waits for data, and so does its music', () => {
  vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const told: unknown[] = [];
  const { container } = render(
    <StorySlide
      story={story(1, { media_type: 'video' })}
      isPlaying
      onProgress={() => {}}
      onShown={(isShown) => told.push(isShown)}
      onSeen={() => {}}
      onEnd={() => told.push('end')}
    />,
  );
  const video = container.querySelector('video')!;
  fireEvent.loadedData(video);
  pass(6000);
  fireEvent.waiting(video);
  pass(20_000);
  expect(told).toEqual([false, true, false]);
  fireEvent.playing(video);
  pass(1500);
  pass(120);
  expect(told).toEqual([false, true, false, true, 'end']);
});

it('moves at a short press, pauses at a long one, and ignores the bounce after it', () => {
  const targets = { next: vi.fn(), previous: vi.fn(), close: vi.fn(), setHeld: vi.fn() };
  const Area = () => <div data-testid="area" {...useStoryGestures(targets).media} />;
  render(<Area />);
  const area = screen.getByTestId('area');
  area.getBoundingClientRect = () => ({ left: 0, width: 400 }) as DOMRect;
  let now = 1000;
  function send(type: string, clientY: number): void {
    const event = new MouseEvent(type, { bubbles: true, clientX: 390, clientY });
    fireEvent(area, Object.defineProperty(event, 'timeStamp', { value: now }));
  }
  function press(ms: number, { clientY = 500, heardAfter = ms } = {}): void {
    send('pointerdown', clientY);
    pass(heardAfter);
    now += ms;
    send('pointerup', clientY);
  }
  press(150);
  press(50, { clientY: 100 });
  press(200);
  press(100);
  expect(targets.next).toHaveBeenCalledOnce();
  now += 1000;
  // A slow phone is still busy when the finger has left.
  press(50, { heardAfter: 400 });
  expect(targets.next).toHaveBeenCalledTimes(2);
  expect(targets.setHeld).toHaveBeenCalledWith(true);
  expect(targets.setHeld).toHaveBeenLastCalledWith(false);
});

it('plays the clip from its start, goes on after a pause, and stops after 15 seconds', () => {
  const play = vi.spyOn(HTMLMediaElement.prototype, 'play').mockResolvedValue();
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue();
  const { container, rerender } = render(<StoryMusicPlayer audio={music} active />);
  const audio = container.querySelector('audio')!;
  expect([audio.currentTime, audio.volume]).toEqual([30, 0.5]);
  audio.currentTime = 34;
  rerender(<StoryMusicPlayer audio={music} active={false} />);
  rerender(<StoryMusicPlayer audio={music} active />);
  expect([audio.currentTime, play.mock.calls.length]).toEqual([34, 2]);
  audio.currentTime = 45;
  fireEvent.timeUpdate(audio);
  expect(pause).toHaveBeenCalledTimes(2);
});

it('groups highlights by title, newest first, without drafts', () => {
  const groups = groupHighlights([
    story(1, { highlight_title: 'Lavori', created_at: '2026-01-01T10:00:00' }),
    story(2),
    story(3, { highlight_title: 'Lavori', created_at: '2026-02-01T10:00:00' }),
    story(4, { highlight_title: 'Bozze', state: 'draft' }),
  ]);
  const shown = groups.map(({ title, stories }) => [title, ...stories.map(({ id }) => id.at(-1))]);
  expect(shown).toEqual([
    ['Lavori', '3', '1'],
    ['Senza Titolo', '2'],
  ]);
});
