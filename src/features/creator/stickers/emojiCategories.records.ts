/**
 * Holds the emoji categories with their search words, written as loose text blocks and split into
 * usable form when the module loads. Each category call passes its two blocks through splitWords,
 * which trims the text and cuts it at any run of white space, so line breaks and indentation in
 * the source leave no trace. The trim matters, as white space at either end would otherwise add an
 * empty word. A blank text still yields one empty string, not an empty list.
 */
export const splitWords = (text: string) => text.trim().split(/\s+/);

const category = (id: string, label: string, keywords: string, emojis: string) => ({
  id,
  label,
  keywords: splitWords(keywords).join(' '),
  emojis: splitWords(emojis),
});

/**
 * The order is that of the chips in StickerPicker, which adds its own entry with the id all, so no
 * category may take that id. The first one is a fixed list like the others, not a record of what
 * the user chose, and its id is the picker's initial category. An emoji may belong to several
 * categories: ⏰ stands in recent, work and objects, so lists put together from more than one
 * category need their duplicates removed before they are shown. Keywords describe the category as
 * a whole; words for a single emoji belong in emojiKeywords.
 */
export const emojiStickerCategories = [
  category(
    'recent',
    'Recenti',
    `recenti usate preferite frequenti ultime popular virali top ciao saluto risposta commento
     oggi adesso subito veloce scelta classiche comuni`,
    `💪 ❤️ ✔️ 🤔 😎 🎶 🥳 💩 🤣 🎉 🤦 😍 😡 😱 👏 ☺️ 😩 😔 😭 ❌ 😈 🤮 🧸 🐣 😅 🙏 🥹 ⭕ ⚪ 🥰
     😠 🤬 🔥 ✨ ⭐ ✅ 💼 📍 ⏰ 🚀 💬`,
  ),
  category(
    'faces',
    'Faccine',
    `faccine volto viso faccia emoji emozioni sorriso ridere smile umore sonno stanco sorpresa
     espressione bocca gioia allegria ansia malato influenza freddo pensieroso dubbio bugia
     ricco secchione vergogna angelo`,
    `😀 😃 😄 😁 😆 😅 😂 🤣 🥲 🥹 ☺️ 😊 😇 🙂 🙃 😉 😌 😍 🥰 😘 😗 😙 😚 😋 😛 😝 😜 🤪 🤨 🧐
     🤓 😎 🥸 🤩 🥳 😏 😒 😞 😔 😟 😕 🙁 ☹️ 😣 😖 😫 😩 🥺 😢 😭 😤 😠 😡 🤬 🤯 😳 🥵 🥶 😱 😨
     😰 😥 😓 🤗 🤔 🤭 🤫 🤥 😶 😐 😑 😬 🙄 😯 😦 😧 😮 😲 🥱 😴 🤤 😪 😵 🤐 🥴 🤢 🤮 🤧 😷 🤒
     🤕 🤑 🤠 😈 💩`,
  ),
  category(
    'gestures',
    'Gesti',
    `gesti mani mano like pollice applauso preghiera forza dito pugno stretta accordo vittoria
     saluti scrivere indicare destra alto basso cinque muscolo incrociate selfie unghie
     cervello guardare cornuto promessa insieme`,
    `👋 🤚 🖐️ ✋ 🖖 👌 🤌 🤏 ✌️ 🤞 🫰 🤟 🤘 🤙 👈 👉 👆 👇 ☝️ 🫵 👍 👎 ✊ 👊 🤛 🤜 👏 🙌 🫶 👐
     🤲 🤝 🙏 ✍️ 💅 🤳 💪 🦾 👀 🧠`,
  ),
  category(
    'hearts',
    'Cuori',
    `cuori cuore amore love like preferito emozione rosso affetto passione romantico fumetto
     fidanzati sentimento dolcezza lettera fiore fiori rosa esplosione pensiero messaggio
     sogno`,
    `❤️ 🧡 💛 💚 💙 💜 🖤 🤍 🤎 💔 ❤️‍🔥 ❤️‍🩹 ❣️ 💕 💞 💓 💗 💖 💘 💝 💟 ♥️ 💌 💋 💯 💢 💥 💫 💦 💨
     💬 🗨️ 🗯️ 💭 💤 🌹 💐`,
  ),
  category(
    'work',
    'Lavoro',
    `lavoro work azienda assunzione hiring candidatura officina strumenti ufficio cantiere
     mestiere operaio attrezzi contratto colloquio curriculum muratore falegname meccanico
     elettricista idraulico cuoco cameriere contadino agricoltore insegnante medico
     infermiere informatico impiegato avvocato pilota pompiere artista sarto magazzino
     fabbrica negozio banca progetto documenti grafico scadenza consegna`,
    `💼 👷 👷‍♀️ 👷‍♂️ 🧑‍💻 👩‍💻 👨‍💻 🧑‍🔧 👩‍🔧 👨‍🔧 🧑‍🏭 👩‍🏭 👨‍🏭 🧑‍🍳 👩‍🍳 👨‍🍳 🧑‍🌾 👩‍🌾 👨‍🌾 🧑‍🏫
     👩‍🏫 👨‍🏫 🧑‍⚕️ 👩‍⚕️ 👨‍⚕️ 🧑‍💼 👩‍💼 👨‍💼 🧑‍🔬 👩‍🔬 👨‍🔬 🧑‍🎨 👩‍🎨 👨‍🎨 🧑‍🚒 🧑‍✈️ 🧑‍⚖️ 👮 🕵️ 🏢
     🏭 🏗️ 🏪 🏦 🔧 🔨 ⚒️ 🛠️ ⛏️ 🪚 🪛 🔩 ⚙️ 🧰 🪜 🧱 🪵 🦺 ⛑️ 🧹 🪣 ✂️ 🧵 📐 📏 📋 📁 📂 🗂️ 📄
     📑 📊 📈 📉 📅 🗓️ 📌 📍 📎 🖊️ ✏️ 📝 📦 📧 📣 ⏰ ⏳ ⌛ 🤝 🎓 🚚 🚜 🚧`,
  ),
  category(
    'people',
    'Persone',
    `persone persona uomo donna team famiglia avatar bambino amici colleghi gruppo coppia ragazzo
     ragazza neonato anziano mamma papà matrimonio sposi studente ballo camminare domanda
     supereroe disabilità`,
    `👶 🧒 👦 👧 🧑 👨 👩 🧔 👱 👩‍🦰 👨‍🦰 👩‍🦱 👨‍🦱 👩‍🦳 👨‍🦳 👨‍🦲 🧓 👴 👵 🧕 👳 🙋 🙋‍♀️ 🙋‍♂️ 💁 🙆 🙅 🤷
     🤦 🙇 🤵 👰 🤰 🤱 🎅 🦸 🧙 🚶 🏃 💃 🕺 🧘 🧑‍🦽 🧑‍🎓 👭 👫 👬 💑 👪 👨‍👩‍👧 👩‍👦 👨‍👧 🗣️ 👤 👥`,
  ),
  category(
    'animals',
    'Animali',
    `animali animale cane gatto topo criceto coniglio volpe orso leone tigre mucca maiale uccello
     cavallo insetto pesce natura fattoria gallina anatra aquila gufo pipistrello lupo
     cinghiale bruco lumaca coccinella formica ragno dinosauro polpo gambero granchio balena
     coccodrillo zebra gorilla elefante giraffa canguro cammello pecora capra cervo riccio
     pinguino`,
    `🐶 🐕 🐩 🐱 🐈 🐈‍⬛ 🐭 🐹 🐰 🦊 🐻 🐼 🐨 🐯 🦁 🐮 🐷 🐸 🐵 🙈 🙉 🙊 🐔 🐧 🐦 🐤 🐣 🦆 🦅 🦉
     🦇 🐺 🐗 🐴 🦄 🐝 🐛 🦋 🐌 🐞 🐜 🕷️ 🐢 🐍 🦎 🦖 🐙 🦑 🦐 🦞 🦀 🐡 🐠 🐟 🐬 🐳 🦈 🐊 🦓 🦍
     🐘 🦒 🦘 🐪 🐑 🐐 🦌 🦜 🦢 🦩 🕊️ 🐿️ 🦔 🐾`,
  ),
  category(
    'food',
    'Cibo',
    `cibo food pizza caffe caffè coffee drink cucina mangiare bere frutta verdura pane pasta
     dolce pranzo cena colazione ristorante aperitivo merenda spuntino uva limone arancia
     ciliegia pomodoro insalata patata carota formaggio uovo carne pollo zuppa sushi
     biscotto cioccolato caramella latte succo brindisi spumante popcorn piatto forchetta
     olive funghi`,
    `🍎 🍐 🍊 🍋 🍌 🍉 🍇 🍓 🫐 🍈 🍒 🍑 🥭 🍍 🥥 🥝 🍅 🍆 🥑 🥦 🥬 🥒 🌶️ 🫑 🌽 🥕 🫒 🧄 🧅 🥔
     🍄 🌰 🥐 🥯 🍞 🥖 🥨 🧀 🥚 🍳 🥞 🥓 🥩 🍗 🍖 🌭 🍔 🍟 🍕 🥪 🌮 🌯 🥗 🥘 🍝 🍜 🍲 🍛 🍣 🥟
     🍤 🍚 🍧 🍨 🍦 🥧 🧁 🍰 🎂 🍮 🍭 🍬 🍫 🍿 🍩 🍪 🍯 🥛 ☕ 🍵 🥤 🍺 🍻 🥂 🍷 🍸 🍹 🍾 🍽️`,
  ),
  category(
    'activities',
    'Attività',
    `sport attività giochi musica festa evento hobby dado calcio tennis palestra premio arte
     teatro neve nuoto surf bicicletta arrampicata boxe yoga pesca scacchi medaglia coppa
     cinema film strumento chitarra pianoforte batteria violino concerto circo pittura
     palloncino natale albero halloween capodanno vincere golf`,
    `⚽ 🏀 🏈 ⚾ 🥎 🎾 🏐 🏉 🥏 🎱 🎳 🏓 🏸 🏒 ⛳ 🏹 🎣 🤿 🥊 🥋 🛹 ⛸️ 🎿 ⛷️ 🏂 🏋️ 🤸 🤺 🏇 🏄
     🏊 🚣 🧗 🚵 🚴 🏆 🥇 🥈 🥉 🏅 🎫 🎪 🎭 🎨 🎬 🎤 🎧 🎼 🎶 🎹 🥁 🎷 🎺 🎸 🎻 🎲 ♟️ 🎯 🎮 🕹️
     🧩 🧸 🎉 🎊 🎈 🎁 🎀 🎆 🎄 🎃`,
  ),
  category(
    'travel',
    'Viaggi',
    `viaggi viaggio auto macchina automobile taxi bus autobus treno aereo nave moto bici vacanza
     città montagna trasporti camion furgone trattore ambulanza polizia elicottero barca
     porto benzina semaforo mappa bussola valigia estate isola deserto campeggio tenda
     ospedale scuola tramonto`,
    `🚗 🚕 🚙 🚌 🚎 🏎️ 🚓 🚑 🚒 🚐 🛻 🚚 🚛 🚜 🛴 🚲 🛵 🏍️ 🚡 🚠 🚋 🚄 🚂 🚆 🚇 🚉 ✈️ 🛫 🛬 🛩️
     🚀 🛸 🚁 🛶 ⛵ 🚤 🛳️ ⛴️ 🚢 ⚓ ⛽ 🚦 🚏 🗺️ 🧭 🧳 🗽 🗼 🏰 🏟️ 🎡 🎢 ⛲ ⛱️ 🏖️ 🏝️ 🏜️ 🌋 ⛰️ 🏔️
     🏕️ ⛺ 🏠 🏡 🏘️ 🏥 🏨 🏫 🏛️ ⛪ 🛣️ 🌅 🌄 🌇 🏙️ 🌃 🌉 🌍`,
  ),
  category(
    'objects',
    'Oggetti',
    `oggetti telefono smartphone computer pc tastiera monitor stampante denaro chiave libro
     orologio televisione radio batteria lampada candela banconota bilancia termometro
     medicina sapone spugna campanello sedia divano letto quadro spesa busta etichetta
     giornale lucchetto lente`,
    `⌚ 📱 💻 ⌨️ 🖥️ 🖨️ 🖱️ 💾 💿 📷 📸 📹 🎥 📞 ☎️ 📺 📻 🎙️ ⏱️ ⏰ 📡 🔋 🔌 💡 🔦 🕯️ 🧯 💸 💵 💶
     🪙 💰 💳 🧾 💎 ⚖️ 🔧 🔨 🧲 🔭 🔬 🩺 💊 🌡️ 🧪 🧺 🧼 🧽 🛎️ 🔑 🗝️ 🚪 🪑 🛋️ 🛏️ 🖼️ 🛍️ 🛒 ✉️ 🏷️
     📰 📚 📖 🔖 🔗 🖌️ 🔍 🔒 🔓 👓`,
  ),
  category(
    'symbols',
    'Simboli',
    `simboli stelle stella fuoco fiamma lampo scintilla frecce meteo sole luna segnale attenzione
     nuvola pioggia ghiaccio arcobaleno goccia onda quadrifoglio divieto vietato pericolo
     esclamativo domanda riciclo accessibile informazioni nuovo gratis aiuto freccia destra
     ripeti avanti più meno campana volume cerchio colore rombo nuvoloso`,
    `⭐ 🌟 ✨ ⚡ 🔥 💥 ☀️ 🌤️ ⛅ ☁️ 🌧️ ⛈️ ❄️ 🌈 🌙 💧 🌊 🍀 ✅ ✔️ ☑️ ❌ ❎ ⭕ 🚫 ⛔ 🛑 ⚠️ ❗ ❓
     ‼️ ⁉️ ♻️ ♿ ℹ️ 🆕 🆗 🆙 🆒 🆓 🆘 🔝 🔜 ➡️ ⬅️ ⬆️ ⬇️ ↗️ ↘️ ↙️ ↖️ ↔️ ↩️ ↪️ 🔄 🔁 ▶️ ⏸️ ⏩ ➕
     ➖ ✖️ ➗ ♾️ 💲 🔔 🔕 🔊 🔴 🟠 🟡 🟢 🔵 🟣 ⚫ ⚪ 🔺 🔻 🔶 🔷 💠`,
  ),
  category(
    'flags',
    'Bandiere',
    `bandiere bandiera nazioni paesi italia europa america inglese lingua estero mondo svizzera
     francia germania spagna portogallo irlanda olanda belgio austria grecia polonia romania
     albania ucraina svezia croazia turchia marocco tunisia egitto senegal canada messico
     brasile argentina giappone india filippine australia`,
    `🏁 🚩 🏳️ 🏴 🏳️‍🌈 🇮🇹 🇪🇺 🇸🇲 🇨🇭 🇫🇷 🇩🇪 🇪🇸 🇵🇹 🇬🇧 🇮🇪 🇳🇱 🇧🇪 🇦🇹 🇬🇷 🇵🇱
     🇷🇴 🇦🇱 🇺🇦 🇸🇪 🇭🇷 🇹🇷 🇲🇦 🇹🇳 🇪🇬 🇸🇳 🇺🇸 🇨🇦 🇲🇽 🇧🇷 🇦🇷 🇨🇳 🇯🇵 🇮🇳 🇵🇭 🇦🇺`,
  ),
];
