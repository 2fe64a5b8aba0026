/*
 * Checks how the story creator gets its picture or film: from the browser's camera, from a chosen
 * file, or from the camera and gallery of a phone shell. The browser tests patch the media
 * functions before the page loads and then follow streams by id and count running tracks. The
 * phone tests answer the camera's calls with functions of their own and count how often it was
 * opened.
 */
import { expect, openPhoneShell, type Page, press, swipe, test } from '../harness/index.ts';
import {
  choose,
  longVideo,
  recordOnlyWebm,
  shortVideo,
  stopFilming,
  textAsVideo,
  waitForFootage,
  watchCameras,
  withCamera,
} from './captureSteps.ts';
import { resumeLatestDraft, stage } from './storySteps.ts';

const path = '/CreaStory?returnTo=Home';

/** The id of the stream whose picture is shown, once it is. */
async function liveStream(page: Page, other = ''): Promise<string> {
  // The function is repeated until it returns something truthy, here the id itself. Without a
  // stream the id is undefined and the wait goes on; passing the earlier id in `other` makes it
  // wait for a different stream.
  const shown = await page.waitForFunction((other) => {
    const video = document.querySelector('video');
    const stream = video?.srcObject as MediaStream | null;
    return Boolean(video?.videoWidth) && stream?.id !== other && stream?.id;
  }, other);
  return String(await shown.jsonValue());
}

test('a swipe turns the camera, a photo is upright, and closing leaves no camera on', async ({
  world,
}) => {
  // The path is null because `watchCameras` adds an init script, which works only for pages loaded
  // after it. Hence the separate `goto`.
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera });
  const liveTracks = await watchCameras(page);
  await page.goto(path);
  const front = await liveStream(page);
  await swipe(
    page,
    [450, 200].map((y) => ({ x: 200, y })),
    300,
  );
  await liveStream(page, front);
  // One live track means two things: the camera that was turned away from has been stopped, and
  // taking photos keeps no microphone open.
  await expect.poll(liveTracks).toBe(1);
  await press(page, 'Scatta foto');
  await expect(stage(page).getByRole('img')).toHaveJSProperty('naturalHeight', 2560);
  await expect.poll(liveTracks).toBe(0);

  await press(page, 'Indietro');
  // Switching to "Video" opens another stream. Its id has to differ from this one before the
  // filming starts, or the recording could begin on a stream about to end.
  const silent = await liveStream(page);
  await press(page, 'Video');
  await liveStream(page, silent);
  await press(page, 'Registra video');
  await expect(page.getByRole('button', { name: 'Cambia fotocamera' })).toBeDisabled();
  await press(page, 'Chiudi creator story');
  await expect(page).toHaveURL(/\/Home$/);
  await expect.poll(liveTracks).toBe(0);
});

test('a refused camera and unfit files get one sentence each, and the creator goes on', async ({
  world,
}) => {
  const page = await world.visit({ as: 'giulia', path });
  await expect(page.getByText('Impossibile avviare la fotocamera')).toBeVisible();
  const alerts: string[] = [];
  // An open dialog blocks the page until it is answered, so the listener accepts it as well as
  // noting its text.
  page.on('dialog', (alert) => {
    alerts.push(alert.message());
    return alert.accept();
  });
  // 11,000,000 bytes are just over 10 MiB, which is 10,485,760, and far below the 32 MiB for
  // videos. Only the limit for images can refuse it.
  const photo = { name: 'foto.jpg', mimeType: 'image/jpeg', buffer: Buffer.alloc(11_000_000) };
  for (const [file, sentence] of [
    [longVideo, 'Il video supera 15 secondi.'],
    [photo, 'File troppo grande (max32MiB video /10MiB immagini)'],
    [textAsVideo, 'Errore durante la lettura del video.'],
  ] as const) {
    await choose(page, 'Apri galleria', file);
    // `splice(0)` empties the list as it reads it, so each round sees its own sentence and not
    // those of the rounds before.
    await expect.poll(() => alerts.splice(0)).toEqual([sentence]);
  }
  await choose(page, 'Apri galleria', shortVideo);
  await expect(stage(page).locator('video')).toBeVisible();
});

test('a story recorded as WebM is published', async ({ world }) => {
  const page = await world.visit({ as: 'giulia', path: null, device: withCamera });
  await watchCameras(page);
  // This too is an init script and has to come before `goto`.
  await recordOnlyWebm(page);
  await page.goto(path);
  const silent = await liveStream(page);
  await press(page, 'Video');
  await liveStream(page, silent);
  await press(page, 'Registra video');
  const ring = page.getByRole('button', { name: 'Stop' }).locator('[stroke-dashoffset]');
  // The ring's offset shrinks while the film runs, so a value below 220 shows that the progress is
  // really moving.
  await expect
    .poll(async () => Number(await ring.getAttribute('stroke-dashoffset')))
    .toBeLessThan(220);
  await waitForFootage(page);
  await stopFilming(page, 'Stop');
  for (const name of ['Avanti', 'Pubblica']) await press(page, name);
  await expect(page).toHaveURL(/\/Home$/);
});

test('the phone asks what to make until its camera is allowed, then opens it at once', async ({
  world,
}) => {
  // `checkPermissions` reads this variable at each call, so the permission can change in the
  // middle of the test.
  let camera = 'prompt';
  let closeCamera = () => {};
  const shell = openPhoneShell('ios', {
    Camera: {
      checkPermissions: () => ({ camera }),
      chooseFromGallery: () => ({ results: [{ type: 1, uri: 'file:///gallery/clip' }] }),
      // The promise stays open like a camera on the screen, until the test closes it. Before
      // `takePhoto` has run, `closeCamera` does nothing.
      takePhoto: () =>
        new Promise((_, refuse) => {
          const closed = Object.assign(new Error('Closed'), { code: 'OS-PLUG-CAMR-0006' });
          closeCamera = () => refuse(closed);
        }),
    },
  });
  shell.files.set('/gallery/clip', shortVideo.buffer);
  const page = await world.visit({ as: 'giulia', path, shell });
  await press(page, 'Apri galleria');
  await expect(stage(page).locator('video')).toBeVisible();
  camera = 'granted';
  await press(page, 'Indietro');
  // Behind the camera waits what was begun.
  await page.getByRole('button', { name: 'Bozza', exact: true }).waitFor();
  closeCamera();
  await resumeLatestDraft(page);
  // The one call came after the permission was granted. While the answer was still "prompt", the
  // creator did not open the camera unasked.
  expect(shell.callsOf('Camera.takePhoto')).toHaveLength(1);
});

for (const platform of ['ios', 'android'] as const)
  test(`whoever closes the ${platform} camera can still film, or choose from the gallery`, async ({
    world,
  }) => {
    const closed = Object.assign(new Error('Closed'), { code: 'OS-PLUG-CAMR-0006' });
    const shell = openPhoneShell(platform, {
      Camera: {
        checkPermissions: () => ({ camera: 'granted' }),
        // This camera closes the moment it opens, so the creator has to offer its own buttons
        // instead of opening it over and over.
        takePhoto: () => Promise.reject(closed),
        recordVideo: () => ({ type: 1, uri: 'file:///camera/clip' }),
      },
    });
    shell.files.set('/camera/clip', shortVideo.buffer);
    const page = await world.visit({ as: 'marco', path, shell });
    await expect(page.getByRole('button', { name: 'Apri galleria' })).toBeVisible();
    await press(page, 'Foto');
    await press(page, 'Video');
    await expect(stage(page).locator('video')).toBeVisible();
    // One call on arrival and one for "Foto". "Video" goes to `recordVideo` and does not count
    // here.
    expect(shell.callsOf('Camera.takePhoto')).toHaveLength(2);
  });
