/** Entries end with a semicolon; a colon parts the space-separated keys from their value. */
const table = (text: string) =>
  new Map(
    text.split(';').flatMap((entry) => {
      // Entries run over several lines, so both parts are trimmed of line breaks and indentation.
      // The defaults serve the white space after the last semicolon: it has no colon, so its value
      // becomes the empty string and the next line drops it. Only the first two parts are read, so
      // a second colon in an entry would cut its value short.
      const [keys = '', value = ''] = entry.split(':').map((part) => part.trim());
      // Every key gets its own pair with the same value: the entry for 😊 ☺️ gives two pairs, both
      // with sereno gentile timido. Keys are cut at single spaces, so they must stay on one line
      // with exactly one space between them. A key that occurs in two entries keeps only the later
      // value, as the Map overwrites the first. The value remains one space-separated string,
      // words in the first table and emojis in the second, and has to be split by whoever reads
      // it.
      return value ? keys.split(' ').map((key) => [key, value] as const) : [];
    }),
  );

/** Words by which one emoji is found, beside those of its categories. */
export const emojiKeywords = table(`
  👋: ciao saluto salve buongiorno buonasera arrivederci mano; 🤚: mano alzata stop;
  😀 😃 😄 😁: felice contento allegro; 😊 ☺️: sereno gentile timido;
  😂: ridere rido risata lacrime lol divertente; 🤣: risata lol divertente;
  😭 😢: piangere triste; 😱: urlo spavento; 😡: furioso rabbia;
  🤬: parolacce censura rabbia arrabbiato; 🤮: schifo disgusto; 🥳: auguri party;
  😎: occhiali cool; 😍 🥰: innamorato adoro; 😘: bacio affetto; 🙏: grazie prego favore;
  👏: bravo brava complimenti; 💪: muscoli energia; ❤️: cuore rosso; 🧡: cuore arancione;
  💛: cuore giallo; 💚: cuore verde; 💙: cuore blu; 💜: cuore viola; 🖤: cuore nero;
  🤍: cuore bianco; 💔: spezzato delusione; ❤️‍🔥: ardente passione; 💯: cento perfetto;
  💼: valigetta carriera; 💰: stipendio paga; 💳: carta pagamento; 📍: luogo posizione;
  ⏰: sveglia orario; 📅: calendario data; ✅ ✔️: fatto conferma; ❌: errore sbagliato;
  🔥: fiamma caldo; ✨: brillante magia; ⭐: voto preferito; 🚀: razzo rocket lancio;
  🎲: dado dadi dice fortuna gioco giochi casuale random; ⚽: calcio gol; 🏀: basket canestro;
  🏈: football ovale; ⚾ 🥎: baseball softball; 🎾: tennis padel; 🏐: volley pallavolo;
  🏉: rugby ovale; 🎱: biliardo otto; 🎳: bowling birilli; 🏓: ping pong; 🏸: badminton volano;
  🎯: bersaglio obiettivo; 🧩: puzzle tassello; 🎮: console controller; 🐶 🐕: cagnolino cucciolo;
  🐩: barboncino cucciolo; 🐱 🐈 🐈‍⬛: micio felino; 🐰: coniglio lepre; 🦊: volpe furbo;
  🐻: orso bruno; 🐼: panda bambù; 🦁: leone criniera; 🐯: tigre felino; 🐸: rana stagno;
  🐵: scimmia giungla; 🐴: cavallo pony; 🦄: unicorno fantasia; 🐝: ape miele; 🦋: farfalla ali;
  🐢: tartaruga lento; 🐍: serpente rettile; 🐟: pesce acqua; 🐬: delfino oceano; 🦈: squalo oceano;
  🍎: mela frutta; 🍌: banana frutta; 🍓: fragola frutta; 🍕: pizza cibo; 🍔: hamburger panino;
  🍟: patatine fritte; ☕: espresso pausa; 🍺: birra pub; 🍷: vino calice; 🎂: torta auguri;
  🍦: gelato cono; 🚗 🚙: guida patente; 🏎️: corsa gara; 🚕: taxi corsa; 🚌: pullman corriera;
  🚆: treno pendolare; ✈️: volo partenza; 🏠: casa abitazione; 🏖️: spiaggia ombrellone;
  ⛰️: montagna vetta; 📱: cellulare smartphone; 💻: portatile laptop; 📷 📸: scatto camera;
  📹: riprese camera; 🎤: microfono canto; 🎧: cuffie ascolto; 🎶: note canzone;
  💡: idea lampadina; 🎁: dono pacco;
`);

/** Words that name their emojis outright; they win over every other match. */
export const keywordEmojis = table(`
  ciao: 👋 🤚 😊 ☺️; salve: 👋 🤚 😊; buongiorno: 👋 ☀️ 😊; buonasera: 👋 😊; saluto: 👋 🤚;
  felice sorriso: 😀 😃 😄 😁 😊 ☺️; ridere risata: 😂 🤣 😆; pianto: 😭 😢 🥲;
  lacrime: 😭 😢 😂 🤣; triste: 😔 😞 😢 😭 ☹️; amore: ❤️ 😍 🥰 😘;
  cuore: ❤️ 🧡 💛 💚 💙 💜 🖤 🤍 💔; bacio: 😘 💋; festa: 🥳 🎉 🎊 🎈 🎂; compleanno: 🥳 🎉 🎂 🎈;
  arrabbiato rabbia: 😡 😠 🤬; paura: 😱 😨 😰; shock: 😱 😲 🤯; vomito nausea: 🤮 🤢;
  ok: ✅ ✔️ 👌 👍; si: ✅ ✔️ 👍; no: ❌ 👎 🚫; check spunta: ✅ ✔️ ☑️;
  lavoro: 💼 👷 🧑‍💻 🏢 🔧 📋; soldi: 💰 💸 💳 🪙; tempo: ⏰ ⏳ ⌛ 📅; cane: 🐶 🐕 🐩;
  gatto: 🐱 🐈 🐈‍⬛; pizza: 🍕; caffe caff: ☕; auto macchina automobile: 🚗 🚙 🏎️;
  aereo: ✈️ 🛫 🛬; mare: 🏖️ 🏝️ 🐬 🐟; musica: 🎶 🎧 🎤 🎼 🎹 🎸; palla: ⚽ 🏀 🏈 ⚾ 🎾 🏐 🎱 🎳;
  pallone: ⚽ 🏀 🏈 ⚾ 🏐; dado dadi: 🎲; fuoco: 🔥 ❤️‍🔥 💥; stella: ⭐ 🌟 ✨; regalo: 🎁;
  telefono: 📱 📞 ☎️; foto: 📷 📸; video: 📹 🎥; luce: 💡 🔦 🕯️; italia: 🇮🇹; bandiera: 🏁 🚩 🇮🇹 🇪🇺;
`);

/**
 * Italian articles, prepositions and conjunctions, which say nothing about an emoji. Matching is
 * exact, so a word has to be in lower case to be found. The list is cut at single spaces; a double
 * one would add an empty string to the set. The short words si, no and ok are keys of
 * keywordEmojis and so do not belong here.
 */
export const emojiSearchStopWords = new Set(
  'a o e di da de del della il lo la le gli un una per con su in'.split(' '),
);
