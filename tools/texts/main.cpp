// Makes one sheet of all tables of texts: texts CONTENT SHEET
#include "TextTables.h"

int main(int count, char** arguments) { return RunSheetTool(count, arguments, MakeTextSheet); }
