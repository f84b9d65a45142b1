/**
 * The names of common cooking ingredients, and what a piece, cup or spoon of each weighs in grams. The first column is
 * the food's code in the Indian tables ("G017") or its number in the USDA tables. Most weights come from the USDA.
 * People see the first of the names.
 */
export const KITCHEN_FOODS = `
  G017  | onion, red onion, yellow onion, white onion, brown onion | onion 110, cup 160, tbsp 10, slice 14
  G018  | shallot, pearl onion                            | shallot 25, tbsp 10
  D058  | scallion, spring onion, green onion             | scallion 15, cup 100, tbsp 6, bunch 100
  11246 | leek                                            | leek 89, cup 89
  G011  | garlic, garlic clove                            | clove 3, tsp 2.8, tbsp 8.5, cup 136, head 40
  G014  | ginger, ginger root                             | tsp 2, tbsp 6, cup 96, piece 15, knob 15
  D075  | tomato, roma tomato, plum tomato, vine tomato   | tomato 123, cup 180, slice 20
  D076  | cherry tomato, grape tomato                     | tomato 17, cup 149
  11531 | canned tomatoes, chopped tomato, crushed tomato, tomato passata, passata | can 400, tin 400, cup 240
  11887 | tomato paste, tomato purée                      | tbsp 16, tsp 5.3, cup 262, can 170
  11935 | ketchup, tomato ketchup                         | tbsp 17, cup 240
  F002  | carrot                                          | carrot 61, cup 128
  F006  | potato, yukon gold potato, russet potato, waxy potato, floury potato | potato 213, cup 150
  F013  | sweet potato, yam                               | potato 130, cup 133
  D037  | celery, celery stalk, celery stick, celery rib  | stalk 40, stick 40, rib 40, cup 101
  D033  | green pepper, green bell pepper, green capsicum | pepper 119, cup 149
  D034  | bell pepper, red pepper, red bell pepper, capsicum, sweet pepper | pepper 119, cup 149
  D035  | yellow pepper, yellow bell pepper, orange pepper, orange bell pepper | pepper 119, cup 149
  G008  | chilli, chili, green chilli, green chili, red chilli, red chili, jalapeño, serrano | chilli 14, chili 14, pepper 14, tbsp 6
  D077  | zucchini, courgette                             | zucchini 196, courgette 196, cup 124
  D031  | eggplant, aubergine                             | eggplant 548, aubergine 548, cup 82
  D043  | cucumber                                        | cucumber 301, cup 104
  D036  | cauliflower                                     | head 588, cup 107
  C015  | cabbage, green cabbage, white cabbage           | head 908, cup 89
  C016  | red cabbage                                     | head 839, cup 89
  C025  | lettuce, romaine, romaine lettuce               | head 626, cup 47, leaf 6
  C033  | spinach                                         | cup 30, bunch 340, handful 30
  C027  | pak choi, bok choy                              | head 840, cup 70
  C028  | parsley                                         | tbsp 3.8, cup 60, sprig 1, bunch 55
  G009  | cilantro, coriander, coriander leaf             | tbsp 1, cup 16, sprig 2, bunch 50
  G016  | mint, mint leaf                                 | tbsp 1.6, cup 26, leaf 0.05
  2044  | basil, basil leaf                               | tbsp 2.6, cup 24, leaf 0.5
  2049  | thyme, thyme leaf                               | tsp 0.8, tbsp 2.4, sprig 0.5
  2063  | rosemary, rosemary leaf                         | tsp 0.7, tbsp 1.7, sprig 1
  2027  | oregano, dried oregano                          | tsp 1
  D056  | okra                                            | cup 100
  D050  | green beans, french bean                         | cup 100
  D061  | peas, green pea, frozen pea                      | cup 145
  D066  | pumpkin, squash, butternut squash, butternut pumpkin | cup 116
  D042  | baby corn                                       | ear 8
  A008  | corn, sweetcorn, sweet corn, corn kernel        | ear 102, cup 145
  F001  | beet, beetroot                                  | beet 82, cup 136
  F010  | radish, daikon                                  | radish 4.5, cup 116
  J001  | mushroom, button mushroom, white mushroom, cremini mushroom, chestnut mushroom | mushroom 18, cup 70
  J003  | shiitake, shiitake mushroom                     | mushroom 19, cup 97
  E033  | lemon juice, lime juice, lemon, lime            | tbsp 15, tsp 5, cup 244, lemon 48, lime 44
  E047  | orange                                          | orange 131, cup 180
  E001  | apple                                           | apple 182, cup 125
  E012  | banana                                          | banana 118, cup 150
  E007  | avocado                                         | avocado 201, cup 150
  E051  | pear                                            | pear 178, cup 140
  E050  | peach                                           | peach 150, cup 154
  E063  | strawberry                                      | strawberry 12, cup 152
  E053  | pineapple                                       | cup 165
  E057  | raisins, sultana                                 | cup 145, tbsp 9
  E017  | date                                            | date 24, cup 147
  A015  | rice, white rice, long grain rice, basmati rice, jasmine rice, arborio rice, risotto rice, sushi rice | cup 185
  A013  | brown rice                                      | cup 185
  20045 | cooked rice, cooked white rice                  | cup 158
  20120 | pasta, spaghetti, rigatoni, penne, macaroni, linguine, fettuccine, tagliatelle, fusilli, farfalle, lasagne sheet, noodle | cup 91
  20081 | flour, wheat flour, purpose flour, plain flour, white flour, bread flour, cake flour | cup 125, tbsp 7.8, tsp 2.6
  A019  | wholemeal flour, wheat whole flour, whole wheat flour | cup 120, tbsp 7.5
  20027 | cornstarch, cornflour, corn starch              | tbsp 8, tsp 2.7, cup 128
  20038 | oats, rolled oat, porridge oat, oatmeal          | cup 81, tbsp 5
  A009  | quinoa                                          | cup 170
  A021  | bulgur, bulgur wheat                            | cup 140
  A022  | semolina                                        | cup 167
  A004  | barley, pearl barley                            | cup 200
  18069 | bread, white bread                              | slice 28
  18079 | breadcrumbs, bread crumb, panko                  | cup 108, tbsp 7
  B013  | lentils, red lentil, split lentil                | cup 192
  B014  | brown lentils, green lentil                      | cup 192
  B002  | dried chickpeas                                  | cup 200
  16359 | chickpeas, chick pea, garbanzo bean              | can 240, tin 240, cup 152
  B020  | dried beans, dried kidney bean                  | cup 184
  16051 | canned beans, bean, kidney bean, black bean, white bean, cannellini bean, butter bean, pinto bean | can 260, tin 260, cup 262
  16126 | tofu, bean curd                                 | cup 252, block 350
  16112 | miso, miso paste, white miso, white miso paste                    | tbsp 17, tsp 5.7, cup 275
  16123 | soy sauce, soya sauce, tamari                   | tbsp 16, tsp 5.3, cup 255
  16098 | peanut butter                                   | tbsp 16, cup 258
  H012  | peanuts, groundnut                               | cup 146
  H001  | almonds, flaked almond                           | cup 143, almond 1.2
  H005  | cashews, cashew nut                              | cup 137
  H021  | walnuts                                          | cup 117
  H018  | pistachios                                       | cup 123
  H017  | pine nuts                                        | cup 135, tbsp 8.6
  H011  | sesame seeds                                     | tbsp 9, tsp 3, cup 144
  H020  | sunflower seeds                                 | cup 140, tbsp 9
  12118 | coconut milk                                    | can 400, tin 400, cup 226, tbsp 15
  H007  | coconut                                         | cup 80
  1001  | butter, salted butter                           | tbsp 14.2, tsp 4.7, cup 227, stick 113
  1145  | unsalted butter                                 | tbsp 14.2, tsp 4.7, cup 227, stick 113
  T013  | ghee                                            | tbsp 12.8, cup 205
  4053  | olive oil, virgin olive oil                     | tbsp 13.5, tsp 4.5, cup 216
  4582  | oil, vegetable oil, canola oil, rapeseed oil, neutral oil, cooking oil | tbsp 14, tsp 4.5, cup 218
  T012  | sunflower oil                                   | tbsp 13.6, tsp 4.5, cup 218
  T004  | sesame oil                                      | tbsp 13.6, tsp 4.5, cup 218
  T005  | peanut oil, groundnut oil                       | tbsp 13.5, tsp 4.5, cup 216
  T001  | coconut oil                                     | tbsp 13.6, tsp 4.5, cup 218
  1077  | milk, whole milk                                | cup 244, tbsp 15, tsp 5
  1088  | buttermilk                                      | cup 245, tbsp 15
  1053  | cream, heavy cream, double cream, whipping cream | cup 238, tbsp 15
  1056  | sour cream, soured cream, crème fraîche         | cup 230, tbsp 12
  1116  | yoghurt, yogurt, plain yogurt, natural yoghurt  | cup 245, tbsp 15
  1293  | Greek yoghurt, Greek yogurt                     | cup 240, tbsp 15
  1256  | nonfat Greek yoghurt, nonfat Greek yogurt, fat free Greek yoghurt, fat free Greek yogurt | cup 240, tbsp 15
  1033  | parmesan, parmesan cheese, parmigiano, parmigiano reggiano, pecorino | cup 100, tbsp 5
  1026  | mozzarella, mozzarella cheese                   | cup 112, ball 125
  1009  | cheddar, cheddar cheese                         | cup 113, slice 28
  1023  | gruyère, gruyère cheese                         | cup 108, slice 28
  1019  | feta, feta cheese                               | cup 150
  1036  | ricotta, ricotta cheese                         | cup 246, tbsp 15
  1017  | cream cheese                                    | cup 232, tbsp 14.5
  L003  | paneer                                          |
  M001  | egg                                             | egg 50, large 50, medium 44, small 38
  M002  | egg white                                       | white 33, cup 243
  M003  | egg yolk, yolk                                  | yolk 17
  5062  | chicken breast, chicken breast fillet, chicken  | breast 174, cup 140
  5096  | chicken thigh                                   | thigh 114
  N004  | chicken wing                                    | wing 49
  N018  | turkey breast, turkey                           |
  23572 | ground beef, beef mince, minced beef            |
  O027  | beef, stewing beef, beef chuck, steak           | steak 225
  10219 | ground pork, pork mince, minced pork            |
  O050  | pork, pork shoulder, pork belly                 |
  O016  | lamb, lamb shoulder, leg of lamb                |
  10123 | bacon, pancetta, guanciale, lardon              | slice 28, rasher 28
  15015 | cod, cod fillet, cod loin                       | fillet 231
  15236 | salmon, salmon fillet                           | fillet 198
  P084  | tuna, tuna steak                                |
  S008  | prawn, shrimp, king prawn                       | prawn 12, shrimp 12
  19335 | sugar, white sugar, granulated sugar, caster sugar, superfine sugar | cup 200, tbsp 12.6, tsp 4.2
  19334 | brown sugar, light brown sugar, dark brown sugar, muscovado sugar, demerara sugar | cup 220, tbsp 13.8, tsp 4.6
  19336 | powdered sugar, icing sugar, confectioner sugar | cup 120, tbsp 8, tsp 2.5
  19296 | honey                                           | tbsp 21, tsp 7, cup 339
  19353 | maple syrup                                     | tbsp 20, cup 315
  19165 | cocoa, cocoa powder                             | tbsp 5.4, cup 86
  19904 | chocolate, dark chocolate, chocolate chip, bittersweet chocolate | cup 170
  18369 | baking powder                                   | tsp 4.6
  18372 | baking soda, bicarbonate of soda                | tsp 4.6
  18375 | yeast, instant yeast, active yeast              | tsp 4, packet 7, sachet 7
  2050  | vanilla, vanilla extract, vanilla bean, vanilla pod                        | tsp 4.2, tbsp 13
  2047  | salt, sea salt, kosher salt, table salt         | tsp 6, tbsp 18, pinch 0.4
  G031  | black pepper, pepper, peppercorn                | tsp 2.3, tbsp 6.9, pinch 0.1
  G025  | cumin, cumin seed                               | tsp 2.1, tbsp 6
  G024  | coriander seed, ground coriander                | tsp 1.8, tbsp 5
  G033  | turmeric, ground turmeric                       | tsp 3, tbsp 9.4
  2028  | paprika, smoked paprika                         | tsp 2.3, tbsp 6.8
  2010  | cinnamon, ground cinnamon                       | tsp 2.6, tbsp 7.8, stick 3
  G028  | nutmeg                                          | tsp 2.2
  G022  | chilli flakes, chili flake, chilli powder, chili powder, red pepper flake, cayenne, cayenne pepper, aleppo pepper | tsp 2.7
  2048  | vinegar, cider vinegar, rice vinegar, wine vinegar, white wine vinegar, red wine vinegar | tbsp 15, tsp 5, cup 239
  2069  | balsamic vinegar                                | tbsp 16, tsp 5.3, cup 255
  2046  | mustard, dijon mustard                          | tbsp 15, tsp 5
  4025  | mayonnaise                                      | tbsp 13.8, cup 220
  6194  | stock, broth, chicken stock, chicken broth, vegetable stock, vegetable broth, beef stock | cup 249
  14106 | white wine                                      | cup 235, tbsp 14.7
  14096 | red wine, wine                                  | cup 235, tbsp 14.7
  14429 | water, boiling water, pasta water, ice          | cup 237, tbsp 15
`
