/*
 * Runs a media session through choosing, saving, cancelling and leaving, against a fake service
 * that keeps no files. `open` builds a new session with its spies for each test. The file name
 * ties everything together: a chosen file gets the address `blob:` plus its name, and an upload
 * answers with the name of the file sent as its id. An expected id therefore shows which file went
 * out, and whether it was rewritten on the way.
 */
import { expect, it, vi } from 'vitest';
import { createBackendError } from '#core/data/errors.ts';
import { getProfileMediaPolicy } from '#features/worker-editor/adapter/workerMedia.records.ts';
import { createProfileMediaSession } from './mediaSession.controller.ts';
import { companyImageFields, type ProfileMediaService } from './profileMedia.records.ts';

/** Its browser writes every picture anew, under a name that says for which longest side. */
vi.mock('#features/chat/composer/prepareAttachment.controller.ts', () => ({
  // A missing side counts as 2048. `file` is declared further down, which works because it is read
  // only when a picture is prepared, not when the mock is set up.
  prepareChatImage: async ({ name }: File, side = 2048) => file(`${name} ${side}`),
}));

/**
 * The content is that many zero bytes, so `size` is the real size of the file. The default of 4 is
 * not empty and, as the tests below show, small enough to be uploaded unchanged.
 */
const file = (name: string, type = 'image/png', size = 4) =>
  new File([new Uint8Array(size)], name, { type });

/**
 * Without an argument the session uses its own default fields, and the tests that rely on this
 * work with `profile_image` and `cover_image`.
 */
function open(imageFields?: typeof companyImageFields) {
  const upload = vi.fn<ProfileMediaService['uploadProfileMedia']>(async ({ file }) => ({
    id: (file as File).name,
  }));
  const discard = vi.fn<ProfileMediaService['discardProfileMedia']>(async () => ({
    discarded: true,
  }));
  const revokeObjectURL = vi.fn<(url: string) => void>();
  const session = createProfileMediaSession({
    imageFields,
    acting: { context_type: 'worker', context_id: 'w', expected_account_id: 'me' },
    objectUrls: { createObjectURL: (chosen) => `blob:${(chosen as File).name}`, revokeObjectURL },
    service: {
      getProfileMediaPolicy,
      uploadProfileMedia: upload,
      discardProfileMedia: discard,
      resolveProfileMedia: async () => ({ url: 'https://x/1' }),
    },
  });
  return { session, upload, discard, revokeObjectURL };
}
const written = async () => {};
/**
 * A function rather than a ready promise, so that the rejection arises only when the session
 * writes and nobody leaves it unhandled before.
 */
const refused = () => Promise.reject(createBackendError(400));

it('takes files up to the limit, of the types that their purpose allows', () => {
  const { session } = open();
  const pdf = (size: number) => file('a', 'application/pdf', size);
  // The limit itself still passes: 10 × 1,048,576 = 10,485,760 bytes, and one byte more is
  // refused.
  expect(session.select(pdf(10_485_760), 'education_document')).toBe('blob:a');
  expect(() => session.select(pdf(10_485_761), 'education_document')).toThrow('10 MB');
  expect(() => session.select(pdf(0), 'education_document')).toThrow('File non valido.');
  // The same PDF that a diploma may be is refused here, because a picture purpose is checked
  // against the image types only.
  expect(() => session.select(pdf(4), 'portfolio_image')).toThrow('Scegli un’immagine');
  expect(() => session.select(file('a', 'text/plain'), 'portfolio_document')).toThrow('un PDF');
});

it('writes references in place of local addresses, for companies too', async () => {
  const { session, upload, revokeObjectURL } = open(companyImageFields);
  // Chosen but not put in the patch, so it must not be uploaded: the three uploads counted below
  // are logo, document and picture.
  session.select(file('unused'), 'cover');
  // Mixes old and new: a plain address in the single field, a local one in the list, and an asset
  // id that is there already.
  const project = {
    file_url: 'https://old/1',
    file_urls: [session.select(file('doc'), 'portfolio_document')],
    file_asset_ids: ['kept'],
    image_url: session.select(file('picture'), 'portfolio_image'),
  };
  const patch = { logo_url: session.select(file('logo'), 'logo'), portfolio_items: [project] };
  // The old address moves from `file_url` into `file_urls`, the new document becomes an id behind
  // `kept`, and each picture field is emptied in favour of its asset field.
  expect(await session.save(patch, written)).toEqual({
    logo_url: '',
    logo_asset_id: 'logo',
    portfolio_items: [
      {
        file_url: '',
        file_urls: ['https://old/1'],
        file_asset_ids: ['kept', 'doc'],
        image_url: '',
        image_asset_id: 'picture',
      },
    ],
  });
  // The save works on a copy. The form still holds its local addresses, so they must neither be
  // overwritten nor revoked by a save.
  expect(project.image_url).toBe('blob:picture');
  expect(upload).toHaveBeenCalledTimes(3);
  expect(revokeObjectURL).not.toHaveBeenCalled();
  const withDocument = (file_url: string) => session.save({ education: [{ file_url }] }, written);
  // An address is bound to the purpose it was chosen for: `blob:doc` was a portfolio document and
  // cannot serve as a diploma.
  await expect(withDocument('blob:doc')).rejects.toThrow('non valido per questa sezione');
  // A local address that this session did not hand out is refused, also with its scheme in
  // capitals, instead of being saved as if it were a web address.
  await expect(withDocument('BLOB:foreign')).rejects.toThrow('Anteprima scaduta');
});

it('sends a large portrait as small as it is shown, once and the same at every try', async () => {
  const { session, upload } = open();
  // 300,000 bytes are enough for a picture to be rewritten, unlike the 4 bytes of the other tests.
  const large = (name: string) => file(name, 'image/png', 300_000);
  const patch = {
    profile_image: session.select(large('portrait'), 'avatar'),
    cover_image: session.select(large('cover'), 'cover'),
    education: [{ file_url: session.select(large('diploma'), 'education_document') }],
  };
  // Only the first upload fails, and it ends the save before the cover is sent. The calls are thus
  // portrait, portrait again, cover, diploma.
  upload.mockRejectedValueOnce(createBackendError(503));
  await expect(session.save(patch, written)).rejects.toMatchObject({ status: 503 });
  await session.save(patch, written);
  const sent = upload.mock.calls.map(([command]) => command.file as File);
  // The diploma is a large PNG too, but keeps its name: pictures sent as documents are not
  // rewritten.
  const names = ['portrait 1024', 'portrait 1024', 'cover 2048', 'diploma'];
  expect(sent.map(({ name }) => name)).toEqual(names);
  // The very same object, not an equal one: the second try sends the prepared file again instead
  // of preparing another.
  expect(sent[1]).toBe(sent[0]);
});

it('uploads nothing twice, and a save stands although its leftovers could not be removed', async () => {
  const { session, upload, discard, revokeObjectURL } = open();
  const profile_image = session.select(file('portrait'), 'avatar');
  const cover_image = session.select(file('cover'), 'cover');
  // Both files are stored by now, although the write was refused. The next save must use the
  // stored portrait again, hence two uploads in all.
  await expect(session.save({ profile_image, cover_image }, refused)).rejects.toThrow('Dati');
  // A reply that says neither `discarded` nor `referenced` does not count as removal. The cover,
  // which the second save leaves out, stays behind, yet that save succeeds.
  discard.mockResolvedValue({});
  await session.save({ profile_image }, written);
  expect(upload).toHaveBeenCalledTimes(2);

  await expect(session.cancel()).rejects.toThrow('Pulizia non completata.');
  // A file that is referenced elsewhere needs no removal, so this answer lets the session close.
  discard.mockResolvedValue({ referenced: true });
  await session.cancel();
  // One attempt each for the second save, the failed cancel and the last one. The portrait is in
  // use and never appears.
  expect(discard.mock.calls.map(([{ id }]) => id)).toEqual(['cover', 'cover', 'cover']);
  expect(revokeObjectURL).toHaveBeenCalledTimes(2);
  await expect(session.preview({ id: 'portrait' })).rejects.toThrow(
    'Il profilo attivo è cambiato.',
  );
});

it('stands when the editor was left while it was written, but not while a file was on its way', async () => {
  const left = open();
  const profile_image = left.session.select(file('portrait'), 'avatar');
  // The session is disposed inside the write, when the uploads are done, so the caller still gets
  // the stored references.
  const saved = await left.session.save({ profile_image }, async () => left.session.dispose());
  expect(saved).toEqual({ profile_image: '', profile_image_asset_id: 'portrait' });

  const { session, upload } = open();
  const write = vi.fn<() => Promise<void>>(written);
  const patch = { profile_image: session.select(file('portrait'), 'avatar') };
  // Here it is disposed during the upload. The file arrives, but the patch must no longer be
  // written.
  upload.mockImplementationOnce(async () => {
    session.dispose();
    return { id: 'portrait' };
  });
  await expect(session.save(patch, write)).rejects.toThrow('Il profilo attivo è cambiato.');
  expect(write).not.toHaveBeenCalled();
});

it.each([402, 404, 503, 546])('closes after an upload that never arrived (%i)', async (status) => {
  const { session, upload, discard } = open();
  const patch = { profile_image: session.select(file('portrait'), 'avatar') };
  upload.mockRejectedValue(createBackendError());
  discard.mockRejectedValue(createBackendError(status, `BACKEND_${status}`));
  // Not awaited, so that the cancel below meets a save still under way and is turned away.
  const saving = session.save(patch, written);
  await expect(session.cancel()).rejects.toThrow('Attendi il salvataggio.');
  await expect(saving).rejects.toMatchObject({ status: 503 });
  await session.cancel();
  // The failed upload gave no asset id. The shared request id is what links the removal to it.
  expect(discard.mock.calls[0]![0].request_id).toBe(upload.mock.calls[0]![0].request_id);
});
