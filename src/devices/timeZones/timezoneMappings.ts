/** The time zones of each POSIX rule. Devices receive the rule, and support only UTC offsets of whole hours. */
const zonesByRule: Record<string, string> = {
  '<GMT-11>+11': 'Pacific/Niue',
  SST11: 'Pacific/Midway Pacific/Pago_Pago',
  '<GMT-10>+10': 'Pacific/Rarotonga Pacific/Tahiti',
  HST10: 'Pacific/Honolulu',
  'HST10HDT,M3.2.0,M11.1.0': 'America/Adak',
  '<GMT-9>+9': 'Pacific/Gambier Pacific/Marquesas',
  'AKST9AKDT,M3.2.0,M11.1.0': `
    America/Anchorage America/Juneau America/Metlakatla America/Nome America/Sitka America/Yakutat
  `,
  '<GMT-8>+8': 'Pacific/Pitcairn',
  'PST8PDT,M3.2.0,M11.1.0': `
    America/Los_Angeles America/Dawson America/Tijuana America/Vancouver America/Whitehorse
  `,
  MST7: 'America/Creston America/Dawson_Creek America/Fort_Nelson America/Hermosillo America/Phoenix',
  'MST7MDT,M3.2.0,M11.1.0': `
    America/Boise America/Cambridge_Bay America/Denver America/Edmonton America/Inuvik America/Ojinaga
    America/Yellowknife America/Ciudad_Juarez
  `,
  'MST7MDT,M4.1.0,M10.5.0': 'America/Chihuahua America/Mazatlan',
  '<GMT-6>+6': 'Pacific/Galapagos',
  CST6: `
    America/Belize America/Costa_Rica America/El_Salvador America/Guatemala America/Managua
    America/Regina America/Swift_Current America/Tegucigalpa
  `,
  'EAST6EASST,M9.1.6/22,M4.1.6/22': 'Pacific/Easter',
  'CST6CDT,M3.2.0,M11.1.0': `
    America/Chicago America/Indiana/Knox America/Indiana/Tell_City America/Matamoros America/Menominee
    America/North_Dakota/Beulah America/North_Dakota/Center America/North_Dakota/New_Salem
    America/Rainy_River America/Rankin_Inlet America/Resolute America/Winnipeg
  `,
  'CST6CDT,M4.1.0,M10.5.0': 'America/Bahia_Banderas America/Merida America/Mexico_City America/Monterrey',
  '<GMT-5>+5': 'America/Bogota America/Eirunepe America/Guayaquil America/Lima America/Rio_Branco',
  'CST5CDT,M3.2.0/0,M11.1.0/1': 'America/Havana',
  EST5: 'America/Atikokan America/Cancun America/Cayman America/Jamaica America/Panama',
  'EST5EDT,M3.2.0,M11.1.0': `
    America/Detroit America/Grand_Turk America/Indiana/Indianapolis America/Indiana/Marengo
    America/Indiana/Petersburg America/Indiana/Vevay America/Indiana/Vincennes America/Indiana/Winamac
    America/Iqaluit America/Kentucky/Louisville America/Kentucky/Monticello America/Nassau
    America/New_York America/Nipigon America/Pangnirtung America/Port-au-Prince America/Thunder_Bay
    America/Toronto
  `,
  '<GMT-4>+4': `
    America/La_Paz America/Asuncion America/Boa_Vista America/Campo_Grande America/Caracas America/Cuiaba
    America/Guyana America/Manaus America/Porto_Velho
  `,
  AST4: `
    America/Anguilla America/Antigua America/Aruba America/Barbados America/Blanc-Sablon America/Curacao
    America/Dominica America/Grenada America/Guadeloupe America/Kralendijk America/Lower_Princes
    America/Marigot America/Martinique America/Montserrat America/Port_of_Spain America/Puerto_Rico
    America/Santo_Domingo America/St_Barthelemy America/St_Kitts America/St_Lucia America/St_Thomas
    America/St_Vincent America/Tortola
  `,
  'AST4ADT,M3.2.0,M11.1.0': `
    America/Glace_Bay America/Goose_Bay America/Halifax America/Moncton America/Thule Atlantic/Bermuda
  `,
  'CLT4CLST,M9.1.6/24,M4.1.6/24': 'America/Santiago',
  '<GMT-3>+3': `
    America/Araguaina America/Argentina/Buenos_Aires America/Argentina/Catamarca
    America/Argentina/Cordoba America/Argentina/Jujuy America/Argentina/La_Rioja
    America/Argentina/Mendoza America/Argentina/Rio_Gallegos America/Argentina/Salta
    America/Argentina/San_Juan America/Argentina/San_Luis America/Argentina/Tucuman
    America/Argentina/Ushuaia America/Bahia America/Belem America/Cayenne America/Fortaleza
    America/Maceio America/Miquelon America/Montevideo America/Paramaribo America/Punta_Arenas
    America/Recife America/Santarem America/Sao_Paulo Antarctica/Palmer Antarctica/Rothera
    Atlantic/Stanley America/Coyhaique
  `,
  NST3: 'America/St_Johns',
  '<GMT-2>+2': 'America/Noronha Atlantic/South_Georgia',
  'WGT2WGST,M3.5.0/0,M10.5.0/0': 'America/Nuuk',
  '<GMT-1>+1': 'Atlantic/Cape_Verde America/Scoresbysund Atlantic/Azores',
  '0': 'Antarctica/Troll',
  GMT0: `
    Africa/Abidjan Africa/Accra Africa/Bamako Africa/Banjul Africa/Bissau Africa/Conakry Africa/Dakar
    Africa/Freetown Africa/Lome Africa/Monrovia Africa/Nouakchott Africa/Ouagadougou Africa/Sao_Tome
    Africa/Timbuktu America/Danmarkshavn Atlantic/Reykjavik Atlantic/St_Helena Etc/UTC UTC
  `,
  'GMT0BST,M3.5.0/1,M10.5.0': 'Europe/Guernsey Europe/Isle_of_Man Europe/Jersey Europe/London',
  'WET0WEST,M3.5.0/1,M10.5.0': 'Atlantic/Canary Atlantic/Faroe Atlantic/Madeira Europe/Lisbon',
  '<GMT+1>-1': 'Africa/Casablanca Africa/El_Aaiun',
  'CET-1': 'Africa/Algiers Africa/Tunis',
  'CET-1CEST,M3.5.0,M10.5.0/3': `
    Africa/Ceuta Arctic/Longyearbyen Europe/Amsterdam Europe/Andorra Europe/Belgrade Europe/Berlin
    Europe/Bratislava Europe/Brussels Europe/Budapest Europe/Busingen Europe/Copenhagen Europe/Gibraltar
    Europe/Ljubljana Europe/Luxembourg Europe/Madrid Europe/Malta Europe/Monaco Europe/Oslo Europe/Paris
    Europe/Podgorica Europe/Prague Europe/Rome Europe/San_Marino Europe/Sarajevo Europe/Skopje
    Europe/Stockholm Europe/Tirane Europe/Vaduz Europe/Vatican Europe/Vienna Europe/Warsaw Europe/Zagreb
    Europe/Zurich
  `,
  'IST-1GMT0,M10.5.0,M3.5.0/1': 'Europe/Dublin',
  'WAT-1': `
    Africa/Bangui Africa/Brazzaville Africa/Douala Africa/Kinshasa Africa/Lagos Africa/Libreville
    Africa/Luanda Africa/Malabo Africa/Ndjamena Africa/Niamey Africa/Porto-Novo Africa/Porto_Novo
  `,
  'CAT-2': `
    Africa/Blantyre Africa/Bujumbura Africa/Gaborone Africa/Harare Africa/Khartoum Africa/Kigali
    Africa/Lubumbashi Africa/Lusaka Africa/Maputo Africa/Windhoek
  `,
  'EET-2': 'Africa/Tripoli Africa/Cairo Europe/Kaliningrad',
  'EET-2EEST,M3.5.0,M10.5.0/3': 'Europe/Chisinau',
  'EET-2EEST,M3.5.0/0,M10.5.0/0': 'Asia/Beirut',
  'EET-2EEST,M3.5.0/3,M10.5.0/4': `
    Asia/Famagusta Asia/Nicosia Europe/Athens Europe/Bucharest Europe/Helsinki Europe/Kiev Europe/Kyiv
    Europe/Mariehamn Europe/Nicosia Europe/Riga Europe/Sofia Europe/Tallinn Europe/Uzhgorod
    Europe/Vilnius Europe/Zaporozhye
  `,
  'EET-2EEST,M3.5.4/24,M10.5.5/1': 'Asia/Amman',
  'EET-2EEST,M3.5.5/0,M10.5.5/0': 'Asia/Damascus',
  'EET-2EEST,M3.5.5/0,M10.5.6/1': 'Asia/Gaza Asia/Hebron',
  'IST-2IDT,M3.4.5/2,M10.5.0/2': 'Asia/Jerusalem Asia/Tel_Aviv',
  'SAST-2': 'Africa/Johannesburg Africa/Maseru Africa/Mbabane',
  '<GMT+3>-3': `
    Antarctica/Syowa Asia/Aden Asia/Baghdad Asia/Bahrain Asia/Istanbul Asia/Kuwait Asia/Qatar
    Asia/Riyadh Asia/Tehran Europe/Istanbul Europe/Kirov Europe/Minsk
  `,
  'EAT-3': `
    Africa/Addis_Ababa Africa/Asmara Africa/Asmera Africa/Dar_es_Salaam Africa/Djibouti Africa/Juba
    Africa/Kampala Africa/Mogadishu Africa/Nairobi Indian/Antananarivo Indian/Comoro Indian/Mayotte
  `,
  'MSK-3': 'Europe/Moscow Europe/Simferopol',
  '<GMT+4>-4': `
    Asia/Baku Asia/Dubai Asia/Kabul Asia/Muscat Asia/Tbilisi Asia/Yerevan Europe/Astrakhan Europe/Samara
    Europe/Saratov Europe/Ulyanovsk Europe/Volgograd Indian/Mahe Indian/Mauritius Indian/Reunion
  `,
  '<GMT+5>-5': `
    Antarctica/Mawson Asia/Aqtau Asia/Aqtobe Asia/Ashgabat Asia/Atyrau Asia/Colombo Asia/Dushanbe
    Asia/Kathmandu Asia/Oral Asia/Qyzylorda Asia/Samarkand Asia/Tashkent Asia/Yekaterinburg
    Indian/Kerguelen Indian/Maldives
  `,
  'IST-5': 'Asia/Kolkata',
  'PKT-5': 'Asia/Karachi',
  '<GMT+6>-6': `
    Asia/Dhaka Antarctica/Vostok Asia/Almaty Asia/Bishkek Asia/Omsk Asia/Qostanay Asia/Thimphu Asia/Urumqi
    Asia/Yangon Indian/Chagos Indian/Cocos
  `,
  '<GMT+7>-7': `
    Antarctica/Davis Asia/Bangkok Asia/Barnaul Asia/Ho_Chi_Minh Asia/Hovd Asia/Krasnoyarsk
    Asia/Novokuznetsk Asia/Novosibirsk Asia/Phnom_Penh Asia/Tomsk Asia/Vientiane Indian/Christmas
  `,
  'WIB-7': 'Asia/Jakarta Asia/Pontianak',
  '<GMT+8>-8': `
    Antarctica/Casey Asia/Brunei Asia/Choibalsan Asia/Irkutsk Asia/Kuala_Lumpur Asia/Kuching
    Asia/Singapore Asia/Ulaanbaatar Australia/Eucla
  `,
  'AWST-8': 'Australia/Perth',
  'CST-8': 'Asia/Macau Asia/Shanghai Asia/Taipei',
  'HKT-8': 'Asia/Hong_Kong',
  'PST-8': 'Asia/Manila',
  'WITA-8': 'Asia/Makassar',
  '<GMT+9>-9': 'Asia/Chita Asia/Dili Asia/Khandyga Asia/Yakutsk Pacific/Palau',
  'ACST-9': 'Australia/Adelaide Australia/Broken_Hill Australia/Darwin',
  'JST-9': 'Asia/Tokyo',
  'KST-9': 'Asia/Pyongyang Asia/Seoul',
  'WIT-9': 'Asia/Jayapura',
  '<GMT+10>-10': `
    Antarctica/DumontDUrville Asia/Ust-Nera Asia/Vladivostok Australia/Lord_Howe Pacific/Chuuk
    Pacific/Port_Moresby Pacific/Guam Pacific/Saipan
  `,
  'AEST-10': 'Australia/Brisbane Australia/Lindeman',
  'AEST-10AEDT,M10.1.0,M4.1.0/3': 'Australia/Currie Australia/Hobart Australia/Melbourne Australia/Sydney',
  '<GMT+11>-11': `
    Pacific/Noumea Antarctica/Macquarie Asia/Magadan Asia/Sakhalin Asia/Srednekolymsk Pacific/Bougainville
    Pacific/Efate Pacific/Guadalcanal Pacific/Kosrae Pacific/Norfolk Pacific/Pohnpei
  `,
  '<GMT+12>-12': `
    Asia/Anadyr Asia/Kamchatka Pacific/Chatham Pacific/Funafuti Pacific/Kwajalein Pacific/Majuro
    Pacific/Nauru Pacific/Tarawa Pacific/Wake Pacific/Wallis Pacific/Fiji
  `,
  'NZST-12NZDT,M9.5.0,M4.1.0/3': 'Antarctica/McMurdo Pacific/Auckland',
  '<GMT+13>-13': 'Pacific/Apia Pacific/Enderbury Pacific/Fakaofo Pacific/Kanton Pacific/Tongatapu',
  '<GMT+14>-14': 'Pacific/Kiritimati',
};

type Rules = Readonly<Record<string, string>>;

/**
 * Maps the names of the zones to their rules. Each name is also included with spaces instead of underscores, because
 * some phones report it like that.
 */
const byZone = (zonesByRule: Rules): Rules =>
  Object.fromEntries(
    Object.entries(zonesByRule).flatMap(([rule, zones]) =>
      zones
        .trim()
        .split(/\s+/)
        .flatMap((zone) => [
          [zone, rule],
          [zone.replaceAll('_', ' '), rule],
        ]),
    ),
  );

/** The POSIX rule of each time zone. The firmware needs exactly these, even if a zone's real rule has changed. */
export const timezoneMappings: Rules = byZone(zonesByRule);
